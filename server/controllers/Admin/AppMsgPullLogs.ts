import { action, type SignedCall } from '../../action'
import { hasEndedByItself, type MessageState, sentMessages } from '../../work/tasks'

function unreadOf({ asker, store }: SignedCall) {
  return store
    .table(sentMessages)
    .where({ AccountID: asker.account.ID, TopOrgID: asker.organisation.TopOrgID })
    .filter((message) => message.state !== 'read' && !hasEndedByItself(message))
}

function mark({ store }: SignedCall, ids: string[], state: MessageState) {
  for (const PullID of ids) store.table(sentMessages).update(PullID, { state })
}

/** Returns the unread messages, also those sent before: the user may have a new phone. Each message is a JSON text. */
export const GetMyNoStatusList = action((call) => {
  const messages = unreadOf(call)
  mark(
    call,
    messages.filter(({ state }) => state !== 'pulled').map(({ PullID }) => PullID),
    'pulled',
  )
  return messages.map(({ message }) => JSON.stringify(message))
})

export const BatchUpdateAppReturnStatus = action<string[]>((call) => {
  const reported = new Set(call.content)
  mark(
    call,
    unreadOf(call)
      .map(({ PullID }) => PullID)
      .filter((id) => reported.has(id)),
    'read',
  )
})

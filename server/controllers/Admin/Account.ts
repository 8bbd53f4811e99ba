import { action, refuse } from '../../action'
import { signIns } from '../../company/signIns'

/** The request was let in, so the login holds. */
export const CheckLogin = action(() => true)

/** Messages go to the phone's newest user only. */
export const ClientIDLogin = action<string>(({ content: clientID, asker, store }) => {
  if (typeof clientID !== 'string' || !clientID) refuse('缺少推送标识')
  const table = store.table(signIns)
  for (const other of table.where({ clientID })) table.update(other.SignInID, { clientID: '' })
  table.update(asker.signIn.SignInID, { clientID })
})

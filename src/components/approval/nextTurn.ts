import { shell } from '@shell'
import { useEvent } from '@/app/events'
import type { List } from '@/components/list'

/** The event that `announceNextTurn` raises. */
export const NEXT_TURN = 'approval_next_turn'

/** A document that now waits for another approver, or has another status. */
interface PassedDocument {
  id: string
  Status: number
  isUsersTurn: boolean
}

/**
 * Tells all other pages that a document has passed to its next turn, whichever page has opened it. Lists change only its
 * row, and keep their filters and scroll position. Without `document` they reload.
 */
export function announceNextTurn(document?: PassedDocument) {
  const others = shell.views.all().filter((view) => view !== shell.views.current())
  for (const view of others) view.call('EventUtil.trigger', NEXT_TURN, document && { ...document })
}

/**
 * Calls `follow` when a document has passed to its next turn, or `list.refresh` if the document's page couldn't find out
 * its new state.
 */
export const useNextTurns = (list: Pick<List<never>, 'refresh'>, follow: (document: PassedDocument) => void) =>
  useEvent<Partial<PassedDocument>>(NEXT_TURN, (_event, document) => {
    if (document.id) follow(document as PassedDocument)
    else list.refresh()
  })

/**
 * Shows a document's new status in its row, or removes the row if the document no longer fits the list's filters. It
 * isn't overdue any more: the next turn has just begun.
 */
export const updateRowsOnNextTurns = <Row extends { Status: number; IsOver?: boolean }>(
  list: Pick<List<Row>, 'patch' | 'remove' | 'refresh'>,
  fits: (Status: number) => boolean,
) =>
  useNextTurns(list, ({ id, Status }) => {
    if (fits(Status)) list.patch(id, { Status, IsOver: false } as Partial<Row>)
    else list.remove(id)
  })

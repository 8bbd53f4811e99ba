import { shell } from '@shell'
import { type EventName, EventUtil } from '@/app/events'
import { logFailure } from '@/app/failureLog'
import { isOffline } from '@/app/online'

export const SYNCHRONISED_EVENT = '_synchronised_'

/** Tells all open pages that a synchronisation has downloaded its lists. Some may have failed. */
export function tellPagesOfSynchronisation() {
  for (const view of shell.views.all()) void view.call('EventUtil.trigger', SYNCHRONISED_EVENT)
}

/**
 * Refreshes the list after a synchronisation if it is empty. Rows that are shown already must not move under the user's
 * finger.
 */
export function refreshEmptyListOnSynchronisation(list: { readonly rows: readonly object[]; refresh(): unknown }) {
  EventUtil.on(SYNCHRONISED_EVENT, () => {
    if (!list.rows.length) list.refresh()
  })
}

/**
 * A form sends this to the page that opened it when the server's response got lost. The page then downloads the record,
 * which may have changed.
 */
export const UNANSWERED_FORM_EVENT_DATA = { isLost: true }

/**
 * Downloads the list after a form has closed without a response from the server. The server may have the new record,
 * and a user who misses it in the list would enter it again.
 */
export function downloadAfterUnansweredForm(event: EventName, download: () => Promise<unknown>, show: () => unknown) {
  EventUtil.on<Partial<typeof UNANSWERED_FORM_EVENT_DATA>>(event, (_event, { isLost }) => {
    if (isLost && !isOffline()) download().then(show).catch(logFailure)
  })
}

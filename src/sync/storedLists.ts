import { shell } from '@shell'
import { type EventName, EventUtil } from '@/app/events'
import { logFailure } from '@/app/failureLog'
import { isOffline } from '@/app/online'

export const SYNCHRONISED = '_synchronised_'

/** Every open page hears that the phone has the server's latest rows. */
export function tellPages() {
  for (const view of shell.views.all()) void view.call('EventUtil.trigger', SYNCHRONISED)
}

/** Whoever opened the list before its rows had come sees them; rows that are in sight don't move under a finger. */
export function fillOnceSynchronised(list: { readonly rows: readonly object[]; refresh(): unknown }) {
  EventUtil.on(SYNCHRONISED, () => {
    if (!list.rows.length) list.refresh()
  })
}

/** What a form tells its opener when it closes without an answer. */
export const LOST = { isLost: true }

/**
 * A form that closed before its answer came has put nothing on the phone. Its record may be with the server all the same,
 * and whoever misses it in the list would enter it once more.
 */
export function fetchLost(event: EventName, download: () => Promise<unknown>, show: () => unknown) {
  EventUtil.on<Partial<typeof LOST>>(event, (_event, { isLost }) => {
    if (isLost && !isOffline()) download().then(show).catch(logFailure)
  })
}

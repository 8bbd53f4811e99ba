import { shell } from '@shell'
import { EventUtil } from '@/app/events'

export const SYNCHRONISED = '_synchronised_'

/** Every open page hears that the phone has the server's latest rows. */
export function tellPages() {
  for (const view of shell.views.all()) void view.call('EventUtil.trigger', SYNCHRONISED)
}

/** Whoever opened the list before its rows had come sees them; rows that are in sight don't move under a finger. */
export function fillOnceSynchronised(list: { readonly rows: readonly object[]; refresh(): unknown }) {
  EventUtil.on(SYNCHRONISED, () => { if (!list.rows.length) list.refresh() })
}

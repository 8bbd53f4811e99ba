import { type Json, shell } from '@shell'
import { type EventName, useEvent } from '@/app/events'
import { NativeUtil } from '@/native'

/** The event that `reportRecordChange` raises in all other pages. */
const RECORD_CHANGE = 'record_change'

/**
 * Tells the page `opener`, which has opened this one, that the user has changed the record. The page of a message has no
 * opener: it tells all other pages, since any of them may show the record.
 */
export function reportRecordChange(id: string | null | undefined, opener: string, event: EventName, news?: Json) {
  if (opener && event) return NativeUtil.triggerIn(opener, event, news)
  if (!id) return
  const own = shell.views.current()
  for (const view of shell.views.all()) if (view !== own) view.call('EventUtil.trigger', RECORD_CHANGE, { id })
}

/** Calls `reload` when the user has changed a record on the page of a message, and this page shows that record. */
export const useRecordChange = (shows: (id: string) => boolean, reload: () => void) =>
  useEvent<{ id: string }>(RECORD_CHANGE, (_event, { id }) => {
    if (shows(id)) reload()
  })

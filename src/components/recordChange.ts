import { type Json, shell } from '@shell'
import { type EventName, useEvent } from '@/app/events'
import { NativeUtil } from '@/native'
import { findWebviewByRoutePath } from '@/native/pages'

/** The event that `reportRecordChange` raises in all other pages. */
const RECORD_CHANGE = 'record_change'

/**
 * Tells the page `opener`, which has opened this one, that the user has changed the record. Also tells all other pages:
 * if this page was opened from a message, any page below may show the record.
 */
export function reportRecordChange(id: string | null | undefined, opener: string, event: EventName, ...news: [Json?]) {
  const isAwaited = Boolean(opener && event)
  if (isAwaited) NativeUtil.triggerIn(opener, event, ...news)
  if (!id) return
  const aware = [shell.views.current(), isAwaited && findWebviewByRoutePath(opener)]
  const unaware = shell.views.all().filter((view) => !aware.includes(view))
  for (const view of unaware) view.call('EventUtil.trigger', RECORD_CHANGE, { id })
}

/**
 * Calls `reload` when the user has changed a record on another page, if `shows` returns true for the record's id. Isn't
 * called in the page that has opened the other one: that page hears of the change by its own event.
 */
export const useRecordChange = (shows: (id: string) => boolean, reload: (id: string) => unknown) =>
  useEvent<{ id: string }>(RECORD_CHANGE, (_event, { id }) => {
    if (shows(id)) void reload(id)
  })

import { type Json, shell } from '@shell'
import { type EventName, EventUtil, useEvent } from '@/app/events'
import { NativeUtil } from '@/native'
import { findWebviewByRoutePath } from '@/native/pages'

/** The event by which `reportRecordChange` tells all pages but the opener. */
const RECORD_CHANGE = 'record_change'

/**
 * Tells the page `opener`, which has opened this one, that the record has changed. Also tells all other pages: if
 * this page was opened from a message, any page below may show the record.
 */
export function reportRecordChange(id: string | null | undefined, opener = '', event: EventName = '', news?: Json) {
  const hasOpener = Boolean(opener && event)
  if (hasOpener) NativeUtil.triggerIn(opener, event, news)
  if (!id) return
  const informed = [shell.views.current(), hasOpener && findWebviewByRoutePath(opener)]
  for (const view of shell.views.all())
    if (!informed.includes(view)) view.call('EventUtil.trigger', RECORD_CHANGE, { id })
}

/** Reloads the record on all pages that show it, also on this one. Lists that contain it keep their scroll position. */
export function reloadRecordOnAllPages(id: string) {
  EventUtil.trigger(RECORD_CHANGE, { id })
  reportRecordChange(id)
}

/**
 * Calls `reload` when the user has changed a record on another page or opens an unread message about it, and after
 * `reloadRecordOnAllPages`, if `shows` returns true for the record's id. Does nothing if this page has opened the other
 * one: it then gets the event that it has asked for.
 */
export const useRecordChange = (shows: (id: string) => boolean, reload: (id: string) => unknown) =>
  useEvent<{ id: string }>(RECORD_CHANGE, (_event, { id }) => {
    if (shows(id)) void reload(id)
  })

import type { Json } from '@shell'
import { EventUtil } from '@/app/events'
import { NativeUtil } from '@/native'
import { useQuery } from '@/router/query'

/** Sends the result as `event` to the page at `path`, if both are given, and closes this page. */
export function returnResultTo(path: string, event: string | number, result?: unknown) {
  if (path && event) NativeUtil.triggerIn(path, event, result as Json)
  EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON, { answered: true })
}

/** Returns a function that sends the choice to the opener, named in the query, and closes this page. */
export function useReturnResult(): (result: unknown) => void {
  const { parent, call } = useQuery({ parent: 'text', call: 'text' })
  return (result) => returnResultTo(parent, call, result)
}

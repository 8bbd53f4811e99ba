import type { Json } from '@shell'
import { EventUtil } from '@/app/events'
import { NativeUtil } from '@/native'
import { useQuery } from '@/router/query'

/** Hands the result to the page that asked, where there is one, and closes this one. */
export function answerTo(path: string, event: string | number, result?: unknown) {
  if (path && event) NativeUtil.triggerIn(path, event, result as Json)
  EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON, { answered: true })
}

/** The answer of a chooser whose query names the page that asked. */
export function useAnswer(): (result: unknown) => void {
  const { parent, call } = useQuery({ parent: 'text', call: 'text' })
  return (result) => answerTo(parent, call, result)
}

import { toRaw, watch } from 'vue'
import type { WebView } from '@shell'
import { isBackPressed } from '@/app/backKey'
import { type EventRecord, EventUtil, useEvent } from '@/app/events'
import { NativeUI } from '@/native/ui'

export const UNSAVED = '内容还没有保存，是否继续退出页面？'

type OnCreated = (dialog: WebView) => void

export type LeavingAnswer = 'leave' | 'keep' | 'stay'

/** A back key that is pressed twice asks once: the second question would outlast the page. */
let isAsked = false

/** The same question wherever work is at stake: what loses it stands at the left. Putting it away stays on the page. */
export async function askToLeave(question: string, keep = '继续编辑', onCreated?: OnCreated): Promise<LeavingAnswer> {
  const buttons = [
    { text: '继续退出', tone: 'loses' },
    { text: keep, tone: 'keeps' },
  ] as const
  if (isAsked) return 'stay'
  isAsked = true
  try {
    const answer = await NativeUI.showDialog('提示', question, [...buttons], onCreated)
    return (['leave', 'keep'] as const)[answer] ?? 'stay'
  } finally {
    isAsked = false
  }
}

export const agreesToLeave = async (question: string, onCreated?: OnCreated) =>
  (await askToLeave(question, undefined, onCreated)) === 'leave'

/** Closes the question's dialog when a sending ends: the page may close then, and the dialog would outlast it. */
export async function askUntilSent<Answer>(
  isSending: () => boolean,
  ask: (onCreated: OnCreated) => Promise<Answer>,
): Promise<Answer> {
  let stopWatching = () => {}
  const answer = await ask((dialog) => {
    stopWatching = watch(isSending, (goesOn) => {
      if (!goesOn) dialog.close()
    })
  })
  stopWatching()
  return answer
}

interface Options {
  hasWork: () => boolean
  /** Asks the user whether his work may go. */
  isSure?: (onCreated: OnCreated) => Promise<boolean>
  /** For a page that also asks while its work is being sent: the question closes when that ends. */
  isSending?: () => boolean
  /** While it is true the page stays. */
  busy?: () => boolean
}

/** A swipe from the edge is easily made: it asks before it costs the work. A page that closes by itself asks nothing. */
export function useLeaving({
  hasWork,
  isSure = (onCreated) => agreesToLeave(UNSAVED, onCreated),
  isSending = () => false,
  busy = () => false,
}: Options) {
  const ask = async () => {
    if (await askUntilSent(isSending, isSure)) EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
  }

  function guard(event: EventRecord) {
    if (!isBackPressed() || !(busy() || hasWork())) return
    event.preventDefault()
    if (!busy()) void ask()
  }
  useEvent(EventUtil.ENUMS.BACK_BUTTON, guard)
}

/**
 * Going back answers nothing: whoever has entered something is asked before it goes. What the page shows when the answered
 * function is called counts as entered by nobody.
 */
export function useEntryGuard(contents: () => unknown) {
  let begun: string | undefined
  // Read through its proxies, a long bill takes five times as long.
  const text = () => JSON.stringify(toRaw(contents()))
  watch(
    () => contents() !== undefined,
    (isThere) => {
      if (isThere) begun ??= text()
    },
    { immediate: true },
  )
  useLeaving({ hasWork: () => begun !== undefined && text() !== begun })
  return () => {
    begun = text()
  }
}

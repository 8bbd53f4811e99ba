import { toRaw, watch } from 'vue'
import type { WebView } from '@shell'
import { isBackEventFromUser } from '@/app/backKey'
import { type EventRecord, EventUtil, useEvent } from '@/app/events'
import { NativeUI } from '@/native/ui'

export const UNSAVED_QUESTION = '内容还没有保存，是否继续退出页面？'

type OnCreated = (dialog: WebView) => void

export type LeavingAnswer = 'leave' | 'keep' | 'stay'

/**
 * True while the user is being asked whether to leave the page. A second press of the back key must not open another:
 * it would stay open after the page has closed.
 */
let isAsked = false

/**
 * Asks the user whether to leave the page and lose his input. The left button leaves; `keep` is the text of the right
 * one. Returns 'stay' if he closes the question, or if one is already open.
 */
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

export const confirmLeaving = async (question: string, onCreated?: OnCreated) =>
  (await askToLeave(question, undefined, onCreated)) === 'leave'

/**
 * Calls `ask`, which shows a question, and returns the answer. Closes the question when the sending ends: otherwise
 * it could stay open after the page has closed.
 */
export async function askWhileSending<Answer>(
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
  /** Asks the user whether to leave, and returns true if he agrees. Default: a general question. */
  isSure?: (onCreated: OnCreated) => Promise<boolean>
  /** Whether the input is being sent. The question closes when the sending ends. */
  isSending?: () => boolean
  /** While it returns true, going back does nothing. */
  busy?: () => boolean
}

/** Asks the user before he goes back and loses his input. A page that closes itself asks nothing. */
export function useLeaveGuard({
  hasWork,
  isSure = (onCreated) => confirmLeaving(UNSAVED_QUESTION, onCreated),
  isSending = () => false,
  busy = () => false,
}: Options) {
  const ask = async () => {
    if (await askWhileSending(isSending, isSure)) EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
  }

  function guard(event: EventRecord) {
    if (!isBackEventFromUser() || !(busy() || hasWork())) return
    event.preventDefault()
    if (!busy()) void ask()
  }
  useEvent(EventUtil.ENUMS.BACK_BUTTON, guard)
}

/** An amount as people type it: stored, 9000.50 becomes 9000.5. */
const AMOUNT_WITH_LAST_ZERO = /^-?\d+\.\d*0$/

function toComparableValue(_field: string, value: unknown) {
  if (typeof value === 'number') return String(value)
  if (typeof value === 'string' && AMOUNT_WITH_LAST_ZERO.test(value)) return String(Number(value))
  return value === '' ? undefined : (value ?? undefined)
}

/**
 * Returns the contents as text, to notice changes. Missing, null and "" are the same, and so are a number and its text:
 * a field that was changed and set back has not changed.
 */
export const textOfContents = (contents: unknown) =>
  // Without `toRaw` this takes five times as long for a long bill.
  JSON.stringify(toRaw(contents), toComparableValue)

/**
 * Asks the user before he goes back and loses changes to the contents. Returns a function that marks the current
 * contents as unchanged.
 */
export function useUnsavedChangesGuard(contents: () => unknown) {
  let begun: string | undefined
  const text = () => textOfContents(contents())
  watch(
    () => contents() !== undefined,
    (isThere) => {
      if (isThere) begun ??= text()
    },
    { immediate: true },
  )
  useLeaveGuard({ hasWork: () => begun !== undefined && text() !== begun })
  return () => {
    begun = text()
  }
}

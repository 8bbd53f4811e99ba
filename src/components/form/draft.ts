import { onScopeDispose, watch } from 'vue'
import { shell } from '@shell'
import { isBackPressed } from '@/app/backKey'
import { EventUtil, type Listener, useEvent } from '@/app/events'
import { logFailure } from '@/app/failureLog'
import { onLoginEnd } from '@/app/loginEnd'
import { isLossConfirmed } from '@/native/confirming'
import { isFull } from '@/utils/fullPhone'
import { type Check, findMistake } from '@/utils/mistakes'
import { agreesToLeave, askToLeave } from '../leaving'
import type { Tasks } from './tasks'

export interface DraftOptions<Values> {
  save: (values: Values) => Promise<unknown>
  /** Takes the stored draft away; called after the record was sent, and when the user deletes the draft. */
  remove?: (values: Values) => Promise<unknown>
  /** What even a draft needs. */
  checks?: readonly Check<Values>[]
  /** What becomes of changes when the user goes back. */
  onLeave: 'ask' | 'save' | 'drop'
  /** Leaving drops what was entered, but not before the user has said so. */
  asksToDrop?: boolean
  /** What counts as work when he does; otherwise whatever he has changed. */
  hasWork?: (values: Readonly<Values>) => unknown
  /** Sending without a network saves the draft in its place, and says so, or what stands here. */
  whenOffline?: boolean | string
  /** So does sending that fails for any reason; the user reads this text. */
  whenFailed?: string
  /** The title and text of the question before the draft is deleted. */
  question?: readonly [title: string, text: string]
  /** Where the page is when the draft can't be deleted, for the error log. */
  line?: string
  /**
   * With it the draft is also saved while the user works, whatever it still lacks, so that a killed browser loses
   * nothing. Puts back what was stored before, when he leaves without his changes.
   */
  undo?: (values: Values) => Promise<unknown>
  /** Hears what has gone up without an answer. It may have arrived: an older version must not follow it under its key. */
  unanswered?: (values: Values) => void
}

type Texts = Record<'drafted' | 'draftFailed' | 'removed' | 'removeFailed' | 'unsaved', string>

interface Contents<Values> {
  values: Values
  record: () => Values
  /** Something was entered that isn't stored yet. */
  hasChanged: () => boolean
}

/** A pause in the work, in ms, after which the draft is saved. */
const PAUSE = 400

/**
 * Keeps the stored draft like the form at every pause in the work, but not while a task runs. Whoever sends doesn't wait for a
 * pause: `catchUp` stores what was entered just before, or a phone that ends meanwhile would send an older version later.
 */
export function useSavingAhead(
  values: object,
  { busy, ended }: Tasks,
  hasChanged: () => boolean,
  save: () => Promise<unknown>,
  undo: () => Promise<unknown>,
) {
  let timer: ReturnType<typeof setTimeout> | undefined
  /** The stored draft holds changes about which the user hasn't decided yet. */
  let isAhead = false
  let hasFailed = false

  async function pause() {
    timer = undefined
    if (ended.value || !(hasChanged() || isAhead)) return
    isAhead = hasChanged()
    try {
      await (isAhead ? save() : undo())
      hasFailed = false
    } catch (error) {
      logFailure(error)
      if (!hasFailed) shell.toast(`手机没能保存草稿${isFull(error) ? '：存储空间不足' : ''}`)
      hasFailed = true
    }
  }

  watch(
    [() => values, busy],
    () => {
      clearTimeout(timer)
      timer = busy.value ? undefined : setTimeout(() => void pause(), PAUSE)
    },
    { deep: true },
  )
  onScopeDispose(() => clearTimeout(timer))

  return {
    isAhead: () => isAhead,
    async catchUp() {
      if (timer === undefined) return
      clearTimeout(timer)
      await pause()
    },
  }
}

/** What becomes of the user's work when he goes back. */
function guardDraft<Values>(
  { onLeave, asksToDrop }: DraftOptions<Values>,
  { busy, ended }: Tasks,
  unsaved: () => string,
  {
    hasWork,
    isWorthKeeping,
    isAhead,
    save,
    undo,
  }: Record<'hasWork' | 'isWorthKeeping' | 'isAhead', () => boolean> & {
    save(): Promise<void>
    undo(): Promise<unknown>
  },
) {
  async function drop() {
    ended.value = true
    if (isAhead()) await undo().catch(logFailure)
    EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
  }

  async function ask() {
    const answer = await askToLeave(unsaved(), '存为草稿')
    if (answer === 'keep') await save()
    if (answer === 'leave') await drop()
  }

  const askToDrop = async () => {
    if (await agreesToLeave(unsaved())) await drop()
  }

  let hasFailed = false
  async function keep() {
    await save()
    // A full phone holds nobody on the page: whoever goes back once more does so knowingly.
    if (hasFailed && !ended.value) {
      ended.value = true
      EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
    }
    hasFailed = true
  }

  const leave: Listener<unknown> = (event) => {
    // While it is sent, the draft holds it already.
    if (!isBackPressed() || busy.value || ended.value) return
    const isKept = onLeave !== 'drop' && isWorthKeeping()
    const isAsked = asksToDrop && hasWork()
    if (!isKept && !isAsked && !isAhead()) return
    event.preventDefault()
    if (isKept) void (onLeave === 'ask' ? ask() : keep())
    else void (isAsked ? askToDrop() : drop())
  }
  useEvent(EventUtil.ENUMS.BACK_BUTTON, leave)
}

/** Keeps the user's work on the phone: when he wants it, when he leaves, and when his login ends. */
export function useDraft<Values extends object>(
  draft: DraftOptions<Values>,
  { values, record, hasChanged }: Contents<Values>,
  tasks: Tasks,
  texts: () => Texts,
) {
  const { ended, run, end } = tasks
  const hasWork = () => (draft.hasWork ? Boolean(draft.hasWork(values)) : hasChanged())
  const isWorthKeeping = () => !ended.value && hasWork() && !findMistake(record(), draft.checks)
  const store = () => draft.save(record())
  const undo = async () => draft.undo?.(record())

  async function keep(text = texts().drafted) {
    const mistake = findMistake(record(), draft.checks)
    if (mistake) return shell.toast(mistake)
    await store()
    end('drafted', text)
  }
  const save = () => run(keep, texts().draftFailed)

  async function remove() {
    const [title, text] = draft.question ?? ['提示', '是否删除这条草稿信息？']
    if (!(await isLossConfirmed(title, text))) return
    await run(
      async () => {
        await draft.remove?.(record())
        end('removed', texts().removed)
      },
      texts().removeFailed,
      draft.line,
    )
  }

  const ahead = draft.undo && useSavingAhead(values, tasks, hasChanged, store, undo)
  guardDraft(draft, tasks, () => texts().unsaved, {
    hasWork,
    isWorthKeeping,
    isAhead: () => ahead?.isAhead() ?? false,
    save,
    undo,
  })
  onScopeDispose(
    onLoginEnd(async () => {
      if (isWorthKeeping()) await store()
    }),
  )

  return {
    keep,
    save,
    remove,
    catchUp: async () => {
      if (ahead) await ahead.catchUp()
      else if (draft.onLeave === 'save' && isWorthKeeping()) await store()
    },
  }
}

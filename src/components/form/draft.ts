import { onScopeDispose, watch } from 'vue'
import { shell } from '@shell'
import { isBackEventFromUser } from '@/app/backKey'
import { EventUtil, type Listener, useEvent } from '@/app/events'
import { logFailure } from '@/app/failureLog'
import { onLoginEnd } from '@/app/loginEnd'
import { askToConfirmLoss } from '@/native/confirming'
import { isStorageFullError } from '@/utils/fullPhone'
import { type FormCheck, findMistakeMessage } from '@/utils/mistakes'
import { confirmLeaving, askToLeave } from '../leaving'
import type { ExclusiveTasks } from './tasks'

export interface DraftOptions<Values> {
  save: (values: Values) => Promise<unknown>
  /** Deletes the stored draft. Called after the record was sent, and when the user deletes the draft. */
  remove?: (values: Values) => Promise<unknown>
  /** Must hold before the user can save a draft. */
  checks?: readonly FormCheck<Values>[]
  /**
   * When the user goes back with changes that pass `checks`: 'ask' offers to save them as a draft, 'save' saves them,
   * and 'drop' only asks whether to lose them, as the form does with changes that fail a check.
   */
  onLeave: 'ask' | 'save' | 'drop'
  /** Whether there is anything to lose when the user goes back. By default, whether he has changed any value. */
  hasWork?: (values: Readonly<Values>, hasChanged: boolean) => unknown
  /**
   * For forms without a `queue`: submitting the form without a network saves a draft and shows this text. True stands
   * for a default text.
   */
  whenOffline?: boolean | string
  /** Saves a draft and shows this text if sending fails. Without a network it replaces `whenOffline`. */
  whenFailed?: string
  /** The title and text of the question before the draft is deleted. */
  deleteQuestion?: readonly [title: string, text: string]
  /** Label in the error log when the draft can't be deleted. */
  logLabel?: string
  /**
   * Restores the earlier draft, or deletes a new one, when the user discards his changes. If set, the form is also
   * saved during the work, even incomplete, in case the browser is killed.
   */
  undo?: (values: Values) => Promise<unknown>
  /**
   * Called with the sent values when no response came. The server may have stored them: `undo` must then restore these
   * values, not an older draft with the same `saveLocalTime`.
   */
  onNoResponse?: (values: Values) => void
}

type Texts = Record<'drafted' | 'draftFailed' | 'removed' | 'removeFailed' | 'unsaved', string>

interface Contents<Values> {
  values: Values
  record: () => Values
  hasChanged: () => boolean
}

/** In ms. The draft is saved after this time without input. */
const PAUSE = 400

/**
 * Saves the draft whenever the user pauses, but not while a task runs. Call `catchUp` before sending, to save the
 * latest input: if the phone died meanwhile, only an older version would be left.
 */
export function useAutosave(
  values: object,
  { busy, ended }: ExclusiveTasks,
  hasChanged: () => boolean,
  save: () => Promise<unknown>,
  undo: () => Promise<unknown>,
) {
  let timer: ReturnType<typeof setTimeout> | undefined
  /** The stored draft holds changes that the user hasn't yet decided to keep. */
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
      if (!hasFailed) shell.toast(`草稿保存失败${isStorageFullError(error) ? '：存储空间不足' : ''}`)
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

/** When the user goes back: saves or discards his changes, or asks him. */
function guardDraft<Values>(
  { onLeave }: DraftOptions<Values>,
  { busy, ended }: ExclusiveTasks,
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
    if (await confirmLeaving(unsaved())) await drop()
  }

  let hasFailed = false
  async function keep() {
    await save()
    // After a second failure the page closes without a draft: a full phone must not trap the user on it.
    if (hasFailed && !ended.value) {
      ended.value = true
      EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
    }
    hasFailed = true
  }

  const leave: Listener<unknown> = (event) => {
    // While the form is being sent, `useRecordSending` decides whether the user is asked.
    if (!isBackEventFromUser() || busy.value || ended.value) return
    if (!hasWork() && !isAhead()) return
    event.preventDefault()
    if (!hasWork()) void drop()
    else if (onLeave === 'drop' || !isWorthKeeping()) void askToDrop()
    else void (onLeave === 'ask' ? ask() : keep())
  }
  useEvent(EventUtil.ENUMS.BACK_BUTTON, leave)
}

/** Saves and deletes the draft of a form, as its options say. */
export function useDraft<Values extends object>(
  draft: DraftOptions<Values>,
  { values, record, hasChanged }: Contents<Values>,
  tasks: ExclusiveTasks,
  texts: () => Texts,
) {
  const { ended, run, end } = tasks
  const hasWork = () => (draft.hasWork ? Boolean(draft.hasWork(values, hasChanged())) : hasChanged())
  const isWorthKeeping = () => !ended.value && hasWork() && !findMistakeMessage(record(), draft.checks)
  const store = () => draft.save(record())
  const undo = async () => draft.undo?.(record())

  async function keep(text = texts().drafted) {
    const mistake = findMistakeMessage(record(), draft.checks)
    if (mistake) return shell.toast(mistake)
    await store()
    end('drafted', text)
  }
  const save = () => run(keep, texts().draftFailed)

  async function remove() {
    const [title, text] = draft.deleteQuestion ?? ['提示', '是否删除这条草稿信息？']
    if (!(await askToConfirmLoss(title, text))) return
    await run(
      async () => {
        await draft.remove?.(record())
        end('removed', texts().removed)
      },
      texts().removeFailed,
      draft.logLabel,
    )
  }

  const ahead = draft.undo && useAutosave(values, tasks, hasChanged, store, undo)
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

import { onScopeDispose, reactive, ref, toRaw, watch } from 'vue'
import { shell } from '@shell'
import { EventUtil, type Listener } from '@/app/events'
import { onLoginEnd } from '@/app/loginEnd'
import { UploadFailure } from '@/app/objectStorage'
import { refusalOf, STATE } from '@/app/request'
import { useLoader } from '@/components/list/loader'
import { NativeUI } from '@/native/ui'
import { Utils } from '@/utils'
import { UserError } from '@/utils/userError'
import { chooseWay } from './sending'

/** What must hold, and what the user reads where it doesn't. */
export type Check<Values> = readonly [holds: (values: Readonly<Values>) => unknown, message: string]

export type Outcome = 'sent' | 'queued' | 'drafted' | 'removed'

export interface DraftOptions<Values> {
  save: (values: Values) => Promise<unknown>
  /** Takes the stored draft away; called after the record was sent, and when the user deletes the draft. */
  remove?: () => Promise<unknown>
  /** What even a draft needs. */
  checks?: readonly Check<Values>[]
  /** What becomes of changes when the user goes back. */
  onLeave: 'ask' | 'save' | 'drop'
  /** Sending without a network saves the draft in its place. */
  whenOffline?: boolean
  /**
   * With it the draft is also saved while the user works, so that a killed browser loses nothing. Puts back what was
   * stored before, when he leaves without his changes.
   */
  undo?: () => Promise<unknown>
}

export interface FormOptions<Values extends object> {
  /** What the form holds at first: plain data, as they can be stored. */
  values: Values
  /** Brings a stored record or draft, which is laid over the values; nothing can be sent before. */
  start?: () => Promise<Partial<Values> | null | undefined>
  startFailure?: string
  /** In order: the first that fails speaks, and nothing is sent. */
  checks?: readonly Check<Values>[]
  send: (values: Values, tell: (progress: string) => void) => Promise<unknown>
  /** Keeps the record on the phone for the next synchronisation: without a network, or when the user prefers it. */
  queue?: (values: Values) => Promise<unknown>
  /** `send` keeps the record on the phone; no network is needed. */
  onPhone?: boolean
  draft?: DraftOptions<Values>
  /** Somebody else was faster. The user has read it, and the form stays as it is. */
  tooLate?: () => unknown
  /** Tells the opener and closes the page. */
  done: (outcome: Outcome) => void
  texts?: Partial<typeof TEXTS>
}

const TEXTS = {
  waiting: '正在提交，请稍后...',
  sent: '提交成功',
  failed: '提交失败',
  offline: '当前无可用网络',
  queued: '已保存为待上传',
  drafted: '保存成功',
  draftFailed: '保存失败',
  unsaved: '内容还没有保存，是否继续退出页面？',
}

export interface Form<Values extends object> {
  readonly values: Values
  /** The record or draft to begin with is there. */
  readonly ready: boolean
  /** Why it isn't, when it could not be loaded. */
  readonly failure: string
  readonly busy: boolean
  retry(): void
  submit(): Promise<void>
  saveDraft(): Promise<void>
  /** Asks first. */
  removeDraft(): Promise<void>
}

/** The first message whose condition doesn't hold. */
export function findMistake<Values>(values: Values, checks: readonly Check<Values>[] = []): string | undefined {
  return checks.find(([holds]) => !holds(values))?.[1]
}

const isTooLate = (error: unknown) => refusalOf(error)?.State === STATE.ALREADY_HANDLED

/** Nothing where the request layer has spoken. */
function messageOf(error: unknown, failure: string): string | undefined {
  if (isTooLate(error)) return refusalOf(error)!.Msg || failure
  if (refusalOf(error)) return undefined
  if (error instanceof UploadFailure) return '当前网络状态较差，上传失败，请稍后再提交'
  return error instanceof UserError ? error.message : failure
}

/** Runs one task at a time. After the one that ends the form nothing runs any more: the page is closing. */
function useTasks<Values extends object>({ done, tooLate }: FormOptions<Values>) {
  const busy = ref(false)
  const ended = ref(false)

  async function run(task: () => Promise<unknown>, failure: string) {
    if (busy.value || ended.value) return
    busy.value = true
    try {
      await task()
    } catch (error) {
      const message = messageOf(error, failure)
      if (message) shell.toast(message)
      Utils.showErrorTips(error, location.hash)
      if (isTooLate(error)) await tooLate?.()
    } finally {
      busy.value = false
    }
  }

  function end(outcome: Outcome, text: string) {
    ended.value = true
    shell.toast(text)
    done(outcome)
  }

  return { busy, ended, run, end }
}

type Tasks = ReturnType<typeof useTasks>

/** A pause in the work, in ms, after which the draft is saved. */
const PAUSE = 400

interface Contents<Values> {
  values: Values
  record: () => Values
  /** Something was entered that isn't stored yet. */
  hasChanged: () => boolean
}

/** Calls back after each pause in the user's work. */
function watchPauses(values: object, pause: () => void) {
  let timer: ReturnType<typeof setTimeout> | undefined
  watch(values, () => {
    clearTimeout(timer)
    timer = setTimeout(pause, PAUSE)
  }, { deep: true })
  onScopeDispose(() => clearTimeout(timer))
}

function useDraft<Values extends object>(
  draft: DraftOptions<Values>, { values, record, hasChanged }: Contents<Values>, { busy, ended, run, end }: Tasks,
  texts: typeof TEXTS,
) {
  const isWorthKeeping = () => !ended.value && hasChanged() && !findMistake(record(), draft.checks)
  /** The stored draft holds changes about which the user hasn't decided yet. */
  let isAhead = false

  async function saveAhead() {
    if (!isWorthKeeping()) return
    isAhead = true
    await draft.save(record()).catch((error: unknown) => Utils.showErrorTips(error, location.hash))
  }

  async function keep(text = texts.drafted) {
    const mistake = findMistake(record(), draft.checks)
    if (mistake) return shell.toast(mistake)
    await draft.save(record())
    end('drafted', text)
  }
  const save = () => run(keep, texts.draftFailed)

  async function remove() {
    if (await NativeUI.showDialog('提示', '是否删除这条草稿信息？', ['取消', '确定']) !== 1) return
    await run(async () => {
      await draft.remove?.()
      end('removed', '删除成功')
    }, '删除失败')
  }

  async function askToLeave() {
    const answer = await NativeUI.showDialog('提示', texts.unsaved, ['继续退出', '存为草稿'])
    if (answer === 1) await save()
    if (answer === 0) await drop()
  }

  async function drop() {
    ended.value = true
    if (isAhead) await draft.undo?.().catch((error: unknown) => Utils.showErrorTips(error, location.hash))
    EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
  }

  const leave: Listener<unknown> = (event) => {
    if (busy.value || ended.value) return
    const isKept = draft.onLeave !== 'drop' && isWorthKeeping()
    if (!isKept && !isAhead) return
    event.preventDefault()
    if (!isKept) void drop()
    else void (draft.onLeave === 'ask' ? askToLeave() : save())
  }
  EventUtil.on(EventUtil.ENUMS.BACK_BUTTON, leave)
  if (draft.undo) watchPauses(values, () => void saveAhead())
  const withdraw = onLoginEnd(async () => { if (isWorthKeeping()) await draft.save(record()) })
  onScopeDispose(() => {
    EventUtil.off(EventUtil.ENUMS.BACK_BUTTON, leave)
    withdraw()
  })

  return { keep, save, remove }
}

/** The state of a form, from its first value to the record that left. A failure keeps everything that was entered. */
export function useForm<Values extends object>(options: FormOptions<Values>): Form<Values> {
  const { start, checks, send, queue, draft: draftOptions } = options
  const texts = { ...TEXTS, ...options.texts }
  const values = reactive(Utils.objectCopy(options.values)) as Values
  const record = () => Utils.objectCopy(toRaw(values))
  let stored = ''

  const loader = useLoader({ failure: options.startFailure, silent: true, load: async () => {
    Object.assign(values, await start?.())
    stored = JSON.stringify(values)
    return true
  } })
  const hasChanged = () => loader.data === true && JSON.stringify(values) !== stored
  const tasks = useTasks(options)
  const draft = draftOptions && useDraft(draftOptions, { values, record, hasChanged }, tasks, texts)

  async function transmit() {
    const layer = NativeUI.showWaiting(texts.waiting)
    await send(record(), layer.setText).finally(layer.close)
    // The record has arrived: whatever happens to its draft, it must not be sent a second time.
    await draftOptions?.remove?.().catch((error: unknown) => Utils.showErrorTips(error, location.hash))
    tasks.end('sent', texts.sent)
  }

  async function dispatch() {
    const way = options.onPhone ? 'send' : await chooseWay(queue !== undefined)
    if (way === 'send') await transmit()
    if (way === 'offline' && draft && draftOptions?.whenOffline) await draft.keep(`${texts.offline}，已保存为草稿`)
    else if (way === 'offline') shell.toast(texts.offline)
    if (way !== 'queue') return
    await queue!(record())
    tasks.end('queued', texts.queued)
  }

  return {
    values,
    get ready() { return loader.data === true },
    get failure() { return loader.failure },
    get busy() { return tasks.busy.value },
    retry: loader.retry,
    async submit() {
      if (!loader.data) return
      const mistake = findMistake(values, checks)
      if (mistake) return shell.toast(mistake)
      await tasks.run(dispatch, texts.failed)
    },
    saveDraft: async () => draft?.save(),
    removeDraft: async () => draft?.remove(),
  }
}

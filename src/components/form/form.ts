import { computed, reactive, shallowRef, toRaw } from 'vue'
import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import { forgetAgreements } from '@/app/mobileData'
import { isFileFailure } from '@/app/objectStorage/failure'
import { isOffline } from '@/app/online'
import { signedInUser } from '@/app/permissions'
import { refusalOf } from '@/app/request'
import { useLoader } from '@/components/list/loader'
import { whileWaiting } from '@/native/waiting'
import { Overtaken } from '@/sync/seen'
import { Utils } from '@/utils'
import { type Check, findFailing, messageOf } from '@/utils/mistakes'
import { newSaveTime } from '@/utils/saveTime'
import { UserError } from '@/utils/userError'
import type { FailureText } from '../failure'
import { agreesToLeave, UNSAVED, useLeaving } from '../leaving'
import { untilArrived } from './arriving'
import { type DraftOptions, useDraft } from './draft'
import { layOverNewest, type Newest } from './newest'
import { type SendingOptions, type Tell, useSending } from './sending'
import { chooseWay } from './way'

export interface FormOptions<Values extends object> extends Omit<SendingOptions, 'reload'> {
  /** What the form holds at first: plain data, as they can be stored. */
  values: Values
  /** Brings a stored record or draft, which is laid over the values; nothing can be sent before. */
  start?: () => Promise<Partial<Values> | null | undefined>
  /** For a record that others edit, too: what was changed here is laid over it as it is when it is sent. */
  newest?: Newest<Values>
  /** Said when that fails. */
  startFailure?: FailureText
  /** A layer covers the page while what it begins with is slow to come, as for each form with a `newest` record. */
  covered?: boolean
  /** In order: the first that fails speaks, and nothing is sent. */
  checks?: readonly Check<Values>[]
  /** Asked once the checks hold: without the user's word nothing is sent. */
  agree?: (values: Values) => boolean | Promise<boolean>
  /** Hears what has passed the checks, before it leaves or stays on the phone. */
  onSubmit?: (values: Values) => void
  send: (values: Values, tell: Tell) => Promise<unknown>
  /** It changes a record that is there already: after a refusal, which tells of others, the next try is a step of its own. */
  isStep?: boolean
  /** Keeps the record on the phone for the next synchronisation: without a network, or when the user prefers it. */
  queue?: (values: Values) => Promise<unknown>
  /** Nobody asks for a network: `send` keeps the record on the phone, or its own failure says enough. */
  anywhere?: boolean
  draft?: DraftOptions<Values>
  /** Read when they are said: a getter may go by the connection. */
  texts?: Partial<Texts>
}

const TEXTS = {
  /** On the waiting layer. */
  waiting: '',
  sent: '提交成功',
  failed: '提交失败' as FailureText,
  offline: '当前无可用网络',
  queued: '已保存为待上传',
  drafted: '保存成功',
  draftFailed: '保存失败',
  removed: '删除成功',
  removeFailed: '删除失败',
  unsaved: UNSAVED,
}

type Texts = typeof TEXTS

export interface Form<Values extends object> {
  readonly values: Values
  /** The record or draft to begin with is there. */
  readonly ready: boolean
  /** Why it isn't, when it could not be loaded. */
  readonly failure: string
  readonly busy: boolean
  /** Why it wasn't sent, until the user has put that right. */
  readonly mistake: Check<Values> | undefined
  retry(): void
  submit(): Promise<void>
  saveDraft(): Promise<void>
  /** Asks first. */
  removeDraft(): Promise<void>
}

/** The state of a form, from its first value to the record that left. A failure keeps everything that was entered. */
export function useForm<Values extends object>(options: FormOptions<Values>): Form<Values> {
  const { start, checks, queue, draft: draftOptions } = options
  const texts = () => ({ ...TEXTS, ...options.texts })
  const values = reactive(Utils.objectCopy(options.values)) as Values
  const record = () => Utils.objectCopy(toRaw(values))
  const contents = () => JSON.stringify(values)
  /** The record that the user has before him, apart from what he changes. */
  let begun = record()
  /** What was sent last: it may have arrived without an answer. */
  let sent: Values | undefined
  let stored = ''

  const loader = useLoader({
    failure: options.startFailure,
    silent: !options.startFailure,
    waiting: (options.covered ?? options.newest) ? '' : undefined,
    load: async () => {
      // The record itself stays as it was stored, whatever is changed here.
      Object.assign(values, Utils.objectCopy(await start?.()))
      stored = contents()
      begun = record()
      return true
    },
  })
  const hasChanged = () => loader.data === true && contents() !== stored
  const tasks = useSending(options)
  const draft = draftOptions && useDraft(draftOptions, { values, record, hasChanged }, tasks, texts)
  if (!draft && !options.free) {
    useLeaving({ hasWork: () => !tasks.ended.value && hasChanged(), isSure: () => agreesToLeave(texts().unsaved) })
  }
  const failing = shallowRef<Check<Values>>()
  const mistake = computed(() => (failing.value?.[0](values) ? undefined : failing.value))

  /** If that fails, too, it is what the user has to know. */
  const keepUnsent = (text: string) =>
    draft!.keep(text).catch((cause: unknown) => {
      throw new UserError(texts().draftFailed, { cause })
    })

  function keepFailed(failure: unknown) {
    if (!draft || !draftOptions?.whenFailed) throw failure
    logFailure(failure)
    return keepUnsent(draftOptions.whenFailed)
  }

  /** `attempt` didn't go through, or had no answer. */
  function noteFailure(failure: unknown, attempt: Values) {
    // The user may rather leave it to the next synchronisation.
    forgetAgreements()
    if (options.isStep && refusalOf(failure)) Object.assign(values, { saveLocalTime: newSaveTime() })
    // What certainly didn't arrive must not take a colleague's entry that reads alike for its own.
    if (refusalOf(failure) || isFileFailure(failure) || failure instanceof Overtaken) return
    sent = attempt
    if (!draftOptions?.unanswered) return
    draftOptions.unanswered(attempt)
    // Whoever takes his changes back then changes the draft once more.
    if (hasChanged()) stored = ''
  }

  async function transmit() {
    const attempt = record()
    try {
      await tasks.send((tell) => options.send(record(), tell), texts().waiting)
    } catch (failure) {
      noteFailure(failure, attempt)
      return keepFailed(failure)
    }
    // The record has arrived: whatever happens to its draft, it must not be sent a second time.
    await draftOptions?.remove?.(record()).catch(logFailure)
    tasks.end('sent', texts().sent)
  }

  /** False where the user wants to look first at what somebody else has changed. */
  async function catchUpWithOthers(newest: Newest<Values>): Promise<boolean> {
    if (newest.sendPhotos) {
      await whileWaiting((tell) => newest.sendPhotos!(record(), tell), texts().waiting).catch((failure: unknown) => {
        forgetAgreements()
        throw failure
      })
    }
    const joined = await whileWaiting(() => layOverNewest(begun, record(), newest, sent))
    if (!joined) return false
    const editor = newest.changed?.(joined.now).name
    // An attempt without an answer is past correcting once others have gone on from it: this is a change of its own.
    if (sent && joined.now !== begun && editor && editor !== signedInUser()?.UserName && 'saveLocalTime' in values) {
      joined.values = { ...joined.values, saveLocalTime: newSaveTime() }
    }
    begun = joined.now
    Object.assign(values, joined.values)
    failing.value = findFailing(values, checks)
    if (failing.value) shell.toast(messageOf(values, failing.value))
    return !failing.value
  }

  async function stayOffline() {
    const { whenFailed, whenOffline } = draftOptions ?? {}
    const { offline } = texts()
    const drafted = whenFailed ?? (whenOffline === true ? `${offline}，已保存为草稿` : whenOffline)
    if (drafted) await keepUnsent(drafted)
    else shell.toast(offline)
  }

  async function dispatch() {
    const way = options.anywhere ? 'send' : await chooseWay(queue !== undefined)
    if (way === 'send') return transmit()
    if (way === 'offline') return stayOffline()
    if (way === 'stay') return
    await queue!(record())
    tasks.end('queued', texts().queued)
  }

  return {
    values,
    get ready() {
      return loader.data === true
    },
    get failure() {
      return loader.failure
    },
    get busy() {
      return tasks.busy.value
    },
    get mistake() {
      return mistake.value
    },
    retry: loader.retry,
    async submit() {
      const arriving = untilArrived()
      if (arriving && !(await arriving)) return
      if (!loader.data || tasks.busy.value) return
      const found = findFailing(values, checks)
      // A new one each time: whoever taps once more is led to the field again.
      failing.value = found && [...found]
      if (found) return shell.toast(messageOf(values, found))
      await tasks.run(async () => {
        await draft?.catchUp()
        if ((await options.agree?.(values)) === false) return
        if (options.newest && !isOffline() && !(await catchUpWithOthers(options.newest).catch(keepFailed))) return
        options.onSubmit?.(record())
        return dispatch()
      }, texts().failed)
    },
    saveDraft: async () => draft?.save(),
    removeDraft: async () => draft?.remove(),
  }
}

import { computed, reactive, shallowRef, toRaw } from 'vue'
import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import { forgetMobileDataAgreements } from '@/app/mobileData'
import { isFileUploadError } from '@/app/objectStorage/failure'
import { isOffline } from '@/app/online'
import { signedInUser } from '@/app/permissions'
import { isDefiniteRefusal } from '@/app/request'
import { useLoader } from '@/components/list/loader'
import { runWithWaitingLayer } from '@/native/waiting'
import { ChangedByOthersError } from '@/sync/seen'
import { Utils } from '@/utils'
import { type FormCheck, findFailingCheck, messageOfFormCheck } from '@/utils/mistakes'
import { newSaveLocalTime } from '@/utils/saveTime'
import { isSameContent } from '@/utils/threeWay'
import { UserError } from '@/utils/userError'
import type { FailureText } from '../failure'
import { confirmLeaving, textOfContents, UNSAVED_QUESTION, useLeaveGuard } from '../leaving'
import { waitForArrivingInput } from './arriving'
import { type DraftOptions, useDraft } from './draft'
import { mergeIntoNewestRecord, type NewestRecordOptions } from './newest'
import { type SendingOptions, type TellProgress, useRecordSending } from './sending'
import { chooseSendingWay } from './way'

export interface FormOptions<Values extends object> extends Omit<SendingOptions, 'reload'> {
  /** The initial values: plain data that can be stored as JSON. */
  values: Values
  /**
   * Loads a stored record or draft. Its fields replace those in `values`. The form can't be sent until they have
   * loaded.
   */
  loadRecord?: () => Promise<Partial<Values> | null | undefined>
  /** For records that other users also edit: their changes are merged into the form before it is sent. */
  newest?: NewestRecordOptions<Values>
  /** The message when the stored record can't be loaded. Without it no toast appears. */
  loadFailure?: FailureText
  /** Shows a waiting layer while the stored record loads slowly. Default: only for forms with `newest`. */
  coversWhileLoading?: boolean
  /** The first check that fails shows its message, and nothing is sent. */
  checks?: readonly FormCheck<Values>[]
  /**
   * Called after the checks, to ask the user or to load what is missing. Nothing is sent if it returns false. If it
   * throws, the form acts as after a failed sending.
   */
  confirmSending?: (values: Values) => boolean | Promise<boolean>
  /** Called with the checked values whenever the user submits them, even if they are then queued or not sent. */
  onSubmit?: (values: Values) => void
  /** `before` is the record without the user's changes: he has removed the list entries that only `before` has. */
  send: (values: Values, tell: TellProgress, before: Readonly<Values>) => Promise<unknown>
  /**
   * For changes to an existing record: after a refusal, the next attempt gets a new `saveLocalTime` and counts as a new
   * step.
   */
  renewsKeyAfterRefusal?: boolean
  /**
   * Stores the record for the next synchronisation: without a network, or when the user prefers that on mobile data.
   */
  queue?: (values: Values) => Promise<unknown>
  /** Calls `send` even without a network, and never `queue`. */
  sendsOffline?: boolean
  draft?: DraftOptions<Values>
  /** Read again at each action of the user, so a getter can depend on the connection. */
  texts?: Partial<Texts>
}

const TEXTS = {
  /** Shown on the waiting layer while the record is sent. */
  waiting: '',
  sent: '提交成功',
  failed: '提交失败' as FailureText,
  offline: '当前无可用网络',
  queued: '已保存为待上传',
  drafted: '保存成功',
  draftFailed: '保存失败',
  removed: '删除成功',
  removeFailed: '删除失败',
  unsaved: UNSAVED_QUESTION,
}

type Texts = typeof TEXTS

export interface Form<Values extends object> {
  readonly values: Values
  /** The initial record has loaded: the form can be filled in. */
  readonly ready: boolean
  /** Why the initial record could not be loaded; empty if there was no error. */
  readonly failure: string
  readonly busy: boolean
  /** The check that kept the form from being sent; undefined once the user has corrected the value. */
  readonly mistake: FormCheck<Values> | undefined
  /** Repeats the request for the initial record, and every other failed request on the page. */
  retry(): void
  /** Loads the initial record again. */
  reload(): void
  submit(): Promise<void>
  saveDraft(): Promise<void>
  /** Deletes the draft after asking the user. */
  removeDraft(): Promise<void>
}

/** Loads, checks and sends the values of a form, and keeps its draft. */
export function useForm<Values extends object>(options: FormOptions<Values>): Form<Values> {
  const { loadRecord, checks, queue, draft: draftOptions } = options
  const texts = () => ({ ...TEXTS, ...options.texts })
  const values = reactive(Utils.objectCopy(options.values)) as Values
  const record = () => Utils.objectCopy(toRaw(values))
  // Without `saveLocalTime`: it may be renewed while the user has changed nothing.
  const contents = (compared = toRaw(values)) => textOfContents({ ...compared, saveLocalTime: undefined })
  /** The record without the user's changes, as he last saw it. */
  let begun = record()
  /** The values of the last attempt that the server may have stored: it got no response, or an error of the server. */
  let unanswered: Values | undefined
  let stored = ''

  const loader = useLoader({
    failure: options.loadFailure,
    silent: !options.loadFailure,
    waiting: (options.coversWhileLoading ?? options.newest) ? '' : undefined,
    load: async () => {
      // Copies the stored record, so that edits in the form don't change it.
      Object.assign(values, Utils.objectCopy(await loadRecord?.()))
      stored = contents()
      begun = record()
      return true
    },
  })
  const hasChanged = () => loader.data === true && contents() !== stored
  const tasks = useRecordSending(options)
  const draft = draftOptions && useDraft(draftOptions, { values, record, hasChanged }, tasks, texts)
  if (!draft && !options.leavesWithoutAsking) {
    useLeaveGuard({ hasWork: () => !tasks.ended.value && hasChanged(), isSure: () => confirmLeaving(texts().unsaved) })
  }
  const failing = shallowRef<FormCheck<Values>>()
  const mistake = computed(() => (failing.value?.[0](values) ? undefined : failing.value))

  /**
   * Saves the values as a draft if its checks hold, and shows `text`. If saving fails, throws an error with the message
   * for the user.
   */
  const keepUnsent = (text: string) =>
    draft!.keep(text).catch((cause: unknown) => {
      throw new UserError(texts().draftFailed, { cause })
    })

  function keepFailed(failure: unknown) {
    if (!draft || !draftOptions?.whenFailed) throw failure
    logFailure(failure)
    return keepUnsent(draftOptions.whenFailed)
  }

  const isConfirmed = async () => (await options.confirmSending?.(values)) !== false

  /** Called when sending `attempt` failed or got no response. */
  function noteFailure(failure: unknown, attempt: Values) {
    // Asks about mobile data again next time: the user may now prefer to send later.
    forgetMobileDataAgreements()
    if (options.renewsKeyAfterRefusal && isDefiniteRefusal(failure))
      Object.assign(values, { saveLocalTime: newSaveLocalTime() })
    // Remembers only attempts that may have arrived: otherwise a colleague's equal entry would count as the user's own.
    if (isDefiniteRefusal(failure) || isFileUploadError(failure) || failure instanceof ChangedByOthersError) return
    unanswered = attempt
    if (!draftOptions?.onNoResponse) return
    draftOptions.onNoResponse(attempt)
    // If the user now restores the original values, this counts as a change: the draft must be saved again.
    if (hasChanged()) stored = ''
  }

  async function transmit() {
    const attempt = record()
    try {
      await tasks.send((tell) => options.send(record(), tell, begun), texts().waiting)
    } catch (failure) {
      noteFailure(failure, attempt)
      return keepFailed(failure)
    }
    // Only logs an error here: the record has arrived and must not be sent a second time.
    await draftOptions?.remove?.(record()).catch(logFailure)
    tasks.end('sent', texts().sent)
  }

  /**
   * Merges other users' changes into the form. Returns false if the form can't be sent yet: the user wants to check it
   * first, or the merged values fail a check.
   */
  async function catchUpWithOthers(newest: NewestRecordOptions<Values>): Promise<boolean> {
    if (newest.sendPhotos) {
      await runWithWaitingLayer((tell) => newest.sendPhotos!(record(), tell), texts().waiting).catch(
        (failure: unknown) => {
          forgetMobileDataAgreements()
          throw failure
        },
      )
    }
    const joined = await runWithWaitingLayer(() => mergeIntoNewestRecord(begun, record(), newest, unanswered))
    if (!joined) return false
    // Only if the record on the server has changed since the last attempt: by that attempt, or by another user.
    if (unanswered && 'saveLocalTime' in values && !isSameContent(joined.now, begun, true)) {
      const editor = newest.lastEditor?.(joined.now).name
      const isByOther = editor && editor !== signedInUser()?.UserName
      // Sends the last attempt again exactly as it was, so that the server recognises the request.
      if (joined.hasArrived && !isByOther && contents() === contents(unanswered)) return true
      // The merged values are a new request. With the old `saveLocalTime`, the server would first undo the last attempt
      // and delete the rows that it has added, whose ids are now in the values.
      joined.values = { ...joined.values, saveLocalTime: newSaveLocalTime() }
    }
    // Copies the record, since the merged values contain its lists, which the user may now change.
    begun = Utils.objectCopy(joined.now)
    Object.assign(values, joined.values)
    failing.value = findFailingCheck(values, checks)
    if (failing.value) shell.toast(messageOfFormCheck(values, failing.value))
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
    const way = options.sendsOffline ? 'send' : await chooseSendingWay(queue !== undefined)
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
    reload: loader.reload,
    async submit() {
      const arriving = waitForArrivingInput()
      if (arriving && !(await arriving)) return
      if (!loader.data || tasks.busy.value) return
      const found = findFailingCheck(values, checks)
      // Copies the check, so that every tap on the button scrolls to the field with the mistake again.
      failing.value = found && [...found]
      if (found) return shell.toast(messageOfFormCheck(values, found))
      await tasks.run(async () => {
        await draft?.catchUp()
        if (!(await isConfirmed().catch(keepFailed))) return
        if (options.newest && !isOffline() && !(await catchUpWithOthers(options.newest).catch(keepFailed))) return
        options.onSubmit?.(record())
        return dispatch()
      }, texts().failed)
    },
    saveDraft: async () => draft?.save(),
    removeDraft: async () => draft?.remove(),
  }
}

import { logFailure } from '@/app/failureLog'
import { computed, onScopeDispose, ref } from 'vue'
import { type Json, shell } from '@shell'
import { EventUtil, type EventRecord } from '@/app/events'
import { checkAuthCode, signedInUser } from '@/app/permissions'
import { refusalOf, STATE } from '@/app/request'
import { useLeaving } from '@/components/leaving'
import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import { useQuery } from '@/router/query'
import { deletePhotos } from '@/services/album'
import {
  Abolished, ACTION, type ChangedAcceptance, followStep, forgetCopy, type FormAction, formActions, MODE, newEntries, PACreate, PAProcessAccepting, PAUpdate, sendEntries,
  VOID_RIGHT,
} from '@/services/processAcceptance'
import { UserError } from '@/utils/userError'
import type { AcceptanceForm } from './acceptanceForm'

const { REFRESH_LIST, BACK_BUTTON } = EventUtil.ENUMS
const REASSIGN_SESSION = 'againAssignStr'
const CONFIRMED = 1

const texts: Record<FormAction, string> = {
  1: '保存草稿', 2: '删除草稿', 3: '申请验收', 4: '验收通过', 5: '验收不通过', 6: '作废', 7: '重选验收人',
}
const mainActions: FormAction[] = [ACTION.APPLY, ACTION.PASS]
const sendingActions: FormAction[] = [...mainActions, ACTION.REJECT]

const isOffline = () => EventUtil.NETWORK.NOW === EventUtil.NETWORK.OFFLINE
const isHandled = (error: unknown) => refusalOf(error)?.State === STATE.ALREADY_HANDLED

/** What can be done on the acceptance form, and how it ends. */
export function useAcceptanceActions(acceptance: AcceptanceForm) {
  const { form, mode, key, draftKey, hasNews, isStored, assembled, saveDraft, deleteDraft } = acceptance
  const { path, parent, ID } = useQuery({ path: 'text', parent: 'text', ID: 'text' })
  const disabled = ref(false)
  let isClosing = false

  /** Tells the pages that show the acceptance, and closes this one. */
  async function close(keepsDraft: boolean, news?: unknown) {
    if (!keepsDraft) await deleteDraft().catch(logFailure)
    isClosing = true
    if (path || parent) NativeUtil.triggerIn(path || parent, REFRESH_LIST, news as Json)
    NativeUtil.triggerIn('index', REFRESH_LIST)
    EventUtil.trigger(BACK_BUTTON)
  }

  async function keep() {
    await saveDraft().catch((cause: unknown) => { throw new UserError('保存失败', { cause }) })
    await close(true)
  }

  /** Runs one thing at a time, behind a layer where it waits for the server. */
  async function run(task: () => Promise<void>, withLayer = true) {
    if (disabled.value) return
    disabled.value = true
    const waiting = withLayer ? NativeUI.showWaiting('', false) : null
    try {
      await task()
    } catch (error) {
      if (error instanceof UserError) shell.toast(error.message)
      logFailure(error)
    } finally {
      void waiting?.close()
      disabled.value = false
    }
  }

  async function uploaded() {
    const record = assembled()
    const { entries, allImgList, cover } = await sendEntries(newEntries(record)).catch((error: unknown) => {
      logFailure(error)
      throw new UserError('照片上传失败')
    })
    record.ProcessAcceptanceModel.ImgUrl ||= cover
    return { record, ProcessAcceptancePointList: entries, allImgList }
  }

  /** Somebody else may have been faster: then nothing is left to do here. */
  async function submit(send: (parts: Awaited<ReturnType<typeof uploaded>>) => Promise<ChangedAcceptance | null>) {
    const parts = await uploaded()
    try {
      const news = await send(parts)
      await followStep(news)
      // The files of photos that a draft still names would stay on the phone.
      await deleteDraft().catch(logFailure)
      await deletePhotos(parts.allImgList).catch(logFailure)
      await close(true, news)
    } catch (error) {
      if (!isHandled(error)) throw error
      logFailure(error)
      shell.toast('当前已验收，请勿重复操作')
      if (form.data!.ID) await forgetCopy(form.data!.ID)
      await close(false)
    }
  }

  const lacksPhotos = () => {
    const entries = newEntries(assembled())
    return !entries.length || entries.some(({ ProcessAcceptancePointImgList }) => !ProcessAcceptancePointImgList?.length)
  }

  async function apply() {
    if (!form.data!.record.ProcessAcceptanceModel.AcceptanceAccountStr) return shell.toast('请填写验收人!')
    if (lacksPhotos()) return shell.toast('请上传照片')
    if (isOffline()) {
      shell.toast('当前无可用网络')
      return run(keep, false)
    }
    await run(() => submit(async ({ record, ...parts }) => {
      if (mode.value === MODE.NEW) return PACreate({ ...record, ...parts }).then(() => null)
      return (await PAUpdate({ ...record, ...parts })).ProcessAcceptanceModel
    }))
  }

  async function decide(IsPass: boolean) {
    if (lacksPhotos()) return shell.toast('请上传照片')
    if (isOffline()) return shell.toast('当前无可用网络')
    await run(() => submit(({ record: { ID: id, ProcessAcceptanceModel }, ...parts }) =>
      PAProcessAccepting({ ID: id, ProcessAcceptanceModel, IsPass, ...parts }, { saveLocalTime: key })))
  }

  async function abolish() {
    if (isOffline()) return shell.toast('当前无可用网络')
    if (await NativeUI.showDialog('操作确认', '是否确定作废这条验收记录？', ['取消', '确定']) !== CONFIRMED) return
    await run(async () => {
      const news = await Abolished(ID, { saveLocalTime: key }).catch((error: unknown) => {
        // The request layer leaves this one to the page.
        if (isHandled(error)) throw new UserError(refusalOf(error)!.Msg)
        throw error
      })
      await followStep(news)
      shell.toast('操作成功!')
      await close(false, news)
    })
  }

  async function removeDraft() {
    if (await NativeUI.showDialog('草稿', '是否删除草稿？', ['取消', '确定']) === CONFIRMED) await run(() => close(false), false)
  }

  function reassign() {
    const model = form.data!.record.ProcessAcceptanceModel
    const { ProID, ProjectOrgID: OrgID, AcceptanceAccountStr, AcceptanceAccountNameStr, CcAccountStr, CcAccountNameStr } = model
    NativeUtil.session(REASSIGN_SESSION,
      { ProID, OrgID, AcceptanceAccountStr, AcceptanceAccountNameStr, CcAccountStr, CcAccountNameStr })
    NativeUtil.openPage('againAssignList', { parent: 'acceptance', session: REASSIGN_SESSION, ID })
  }

  const runs: Record<FormAction, () => unknown> = {
    [ACTION.SAVE_DRAFT]: () => run(keep, false), [ACTION.DELETE_DRAFT]: removeDraft, [ACTION.APPLY]: apply,
    [ACTION.PASS]: () => decide(true), [ACTION.REJECT]: () => decide(false), [ACTION.VOID]: abolish,
    [ACTION.REASSIGN]: reassign,
  }

  /** A draft that came into being on this visit is offered for deletion on the next. */
  const hadDraft = draftKey.value !== null
  const actions = computed(() => {
    if (!form.data) return []
    const offered = formActions({
      mode: mode.value, model: form.data.record.ProcessAcceptanceModel, userId: signedInUser()?.ID ?? '',
      hasDraft: hadDraft, isStored, mayVoid: checkAuthCode(VOID_RIGHT),
    })
    const others = offered.filter((action) => !mainActions.includes(action))
    return [...others, ...offered.filter((action) => mainActions.includes(action))].map((action) => ({
      text: texts[action], run: runs[action], inMenu: others.length > 1 && others.includes(action),
      isPlain: others.includes(action), isRefusal: action === ACTION.REJECT, sends: sendingActions.includes(action),
    }))
  })

  /** The draft takes over what was entered since its last photo. */
  function keepNews(event: EventRecord) {
    if (disabled.value || draftKey.value === null || !hasNews.value) return
    event.preventDefault()
    event.stopPropagation()
    saveDraft().then(() => EventUtil.trigger(BACK_BUTTON), (error: unknown) => {
      logFailure(error)
      shell.toast('保存失败')
      // Whoever goes back once more does so knowingly.
      hasNews.value = false
    })
  }
  EventUtil.on(BACK_BUTTON, keepNews, true)
  onScopeDispose(() => EventUtil.off(BACK_BUTTON, keepNews))
  useLeaving({
    hasWork: () => !isClosing && draftKey.value === null && hasNews.value,
    busy: () => disabled.value && !isClosing,
  })

  return { actions, disabled }
}

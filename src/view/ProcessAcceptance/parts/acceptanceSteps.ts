import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import { tellOffline } from '@/app/online'
import { isTooLate, refusalOf } from '@/app/request'
import { NativeUtil } from '@/native'
import { isConfirmed, isLossConfirmed } from '@/native/confirming'
import { deletePhotos } from '@/services/album'
import {
  Abolished,
  ACTION,
  type ChangedAcceptance,
  followStep,
  forgetCopy,
  type FormAction,
  MODE,
  newEntries,
  PACreate,
  PAProcessAccepting,
  PAUpdate,
  sendEntries,
} from '@/services/processAcceptance'
import { needs } from '@/utils/mistakes'
import { UserError } from '@/utils/userError'
import type { AcceptanceClosing } from './acceptanceClosing'
import type { AcceptanceForm } from './acceptanceForm'

const REASSIGN_SESSION = 'againAssignStr'

const NO_ACCEPTOR = '请填写验收人!'

type AcceptanceRecord = ReturnType<AcceptanceForm['assembled']>

function lacksPhotos(record: AcceptanceRecord) {
  const entries = newEntries(record)
  return !entries.length || entries.some(({ ProcessAcceptancePointImgList }) => !ProcessAcceptancePointImgList?.length)
}

/** The record, and what has become of its new results once their photos are on the server. */
async function uploaded(record: AcceptanceRecord) {
  const { entries, allImgList, cover } = await sendEntries(newEntries(record)).catch((cause: unknown) => {
    logFailure(cause)
    throw new UserError('照片上传失败', { cause })
  })
  record.ProcessAcceptanceModel.ImgUrl ||= cover
  return { record, ProcessAcceptancePointList: entries, allImgList }
}

/** What each button of the acceptance form does. */
export function acceptanceSteps(
  { form, mode, key, draftKey, hasNews, mistake, assembled, saveDraft, deleteDraft, catchUp }: AcceptanceForm,
  { close, keep, drop, run }: AcceptanceClosing,
  ID: string,
): Record<FormAction, () => unknown> {
  /** Somebody else may have been faster: then nothing is left to do here. */
  async function submit(send: (parts: Awaited<ReturnType<typeof uploaded>>) => Promise<ChangedAcceptance | null>) {
    const parts = await uploaded(assembled())
    try {
      const news = await send(parts)
      await followStep(news)
      // The files of photos that a draft still names would stay on the phone.
      await deleteDraft().catch(logFailure)
      await deletePhotos(parts.allImgList).catch(logFailure)
      await close(true, news)
    } catch (error) {
      if (!isTooLate(error)) throw error
      logFailure(error)
      shell.toast('当前已验收，请勿重复操作')
      if (form.data!.ID) await forgetCopy(form.data!.ID)
      await close(false)
    }
  }

  async function apply() {
    if (!form.data!.record.ProcessAcceptanceModel.AcceptanceAccountStr) {
      // A new one each time: whoever taps once more is led to the field again.
      mistake.value = needs('AcceptanceAccountStr', NO_ACCEPTOR)
      return shell.toast(NO_ACCEPTOR)
    }
    if (lacksPhotos(assembled())) return shell.toast('请上传照片')
    if (tellOffline()) return run(keep, false)
    await run(async () => {
      // A phone that dies meanwhile sends the draft later, over what has arrived: it has to be as new.
      if (hasNews.value || draftKey.value === null) await saveDraft().catch(logFailure)
      await catchUp()
      await submit(async ({ record, ...parts }) => {
        if (mode.value === MODE.NEW) {
          await PACreate({ ...record, ...parts })
          return null
        }
        return (await PAUpdate({ ...record, ...parts }))?.ProcessAcceptanceModel ?? null
      })
    })
  }

  async function decide(IsPass: boolean) {
    if (lacksPhotos(assembled())) return shell.toast('请上传照片')
    if (tellOffline()) return
    await run(async () => {
      await catchUp()
      await submit(({ record: { ID: id, ProcessAcceptanceModel }, ...parts }) => {
        return PAProcessAccepting({ ID: id, ProcessAcceptanceModel, IsPass, ...parts }, { saveLocalTime: key.value })
      })
    })
  }

  async function abolish() {
    if (tellOffline()) return
    if (!(await isConfirmed('操作确认', '是否确定作废这条验收记录？'))) return
    await run(async () => {
      const news = await Abolished(ID, { saveLocalTime: key.value }).catch((error: unknown) => {
        // The request layer leaves this one to the page.
        if (isTooLate(error)) throw new UserError(refusalOf(error)!.Msg)
        throw error
      })
      await followStep(news)
      shell.toast('操作成功!')
      await close(false, news)
    })
  }

  function reassign() {
    const model = form.data!.record.ProcessAcceptanceModel
    const {
      ProID,
      ProjectOrgID: OrgID,
      AcceptanceAccountStr,
      AcceptanceAccountNameStr,
      CcAccountStr,
      CcAccountNameStr,
    } = model
    NativeUtil.session(REASSIGN_SESSION, {
      ProID,
      OrgID,
      AcceptanceAccountStr,
      AcceptanceAccountNameStr,
      CcAccountStr,
      CcAccountNameStr,
    })
    NativeUtil.openPage('againAssignList', { parent: 'acceptance', session: REASSIGN_SESSION, ID })
  }

  return {
    [ACTION.SAVE_DRAFT]: () => run(keep, false),
    [ACTION.DELETE_DRAFT]: async () => {
      if (await isLossConfirmed('草稿', '是否删除草稿？')) await run(drop, false)
    },
    [ACTION.APPLY]: apply,
    [ACTION.PASS]: () => decide(true),
    [ACTION.REJECT]: () => decide(false),
    [ACTION.VOID]: abolish,
    [ACTION.REASSIGN]: reassign,
  }
}

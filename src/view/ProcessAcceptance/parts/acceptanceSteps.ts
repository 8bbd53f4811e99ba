import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import { isOffline, warnIfOffline } from '@/app/online'
import { isRecordAlreadyHandledError, refusalOf } from '@/app/request'
import { NativeUtil } from '@/native'
import { askToConfirm, askToConfirmLoss } from '@/native/confirming'
import { movePhotosToAlbum } from '@/native/photos/album'
import { deletePhotos } from '@/services/album'
import {
  Abolished,
  ACCEPTANCE_FORM_ACTION,
  ACCEPTANCE_LOG_TYPE,
  type ChangedAcceptance,
  updateAcceptanceCopy,
  deleteAcceptanceCopy,
  type AcceptanceFormAction,
  ACCEPTANCE_FORM_MODE,
  fetchAcceptanceSiteStates,
  pointResultsEnteredOnPhone,
  PACreate,
  PAProcessAccepting,
  PAUpdate,
  removeTakenPlaces,
  uploadPointResultPhotos,
} from '@/services/processAcceptance'
import { createRequiredFieldCheck } from '@/utils/mistakes'
import { UserError } from '@/utils/userError'
import type { AcceptanceClosing } from './acceptanceClosing'
import type { AcceptanceForm } from './acceptanceForm'

const REASSIGN_SESSION = 'againAssignStr'

const NO_ACCEPTOR = '请填写验收人!'

type AcceptanceRecord = ReturnType<AcceptanceForm['assembled']>

function lacksPhotos(record: AcceptanceRecord) {
  const entries = pointResultsEnteredOnPhone(record)
  return !entries.length || entries.some(({ ProcessAcceptancePointImgList }) => !ProcessAcceptancePointImgList?.length)
}

/** Uploads the photos of the new results. Returns the record, and these results with the addresses of their photos. */
async function uploadResults(record: AcceptanceRecord) {
  const { entries, allImgList, cover } = await uploadPointResultPhotos(pointResultsEnteredOnPhone(record)).catch(
    (cause: unknown) => {
      logFailure(cause)
      throw new UserError('照片上传失败', { cause })
    },
  )
  record.ProcessAcceptanceModel.ImgUrl ||= cover
  return { record, ProcessAcceptancePointList: entries, allImgList }
}

/** Returns a function for each action of the acceptance form. */
export function createAcceptanceActionHandlers(
  { form, mode, key, draftKey, hasNews, mistake, assembled, saveDraft, deleteDraft, catchUp }: AcceptanceForm,
  { close, keep, drop, run }: AcceptanceClosing,
  ID: string,
): Record<AcceptanceFormAction, () => unknown> {
  /**
   * Uploads the photos, sends the record and closes the form. Also closes it if another user has already decided: the
   * photos then move to the album.
   */
  async function submit(
    logType: number,
    send: (parts: Awaited<ReturnType<typeof uploadResults>>) => Promise<ChangedAcceptance | null>,
  ) {
    const parts = await uploadResults(assembled())
    try {
      // Checks this only now, since uploading the photos may have taken minutes.
      await catchUp(logType)
      const news = await send(parts)
      await updateAcceptanceCopy(form.data!.ID, news)
      // Deletes the draft first: photo files that a draft still names would not be deleted.
      await deleteDraft().catch(logFailure)
      await deletePhotos(parts.allImgList).catch(logFailure)
      await close(true, news)
    } catch (error) {
      if (!isRecordAlreadyHandledError(error)) throw error
      logFailure(error)
      shell.toast('当前已验收，请勿重复操作')
      await movePhotosToAlbum(parts.allImgList).catch(logFailure)
      if (form.data!.ID) await deleteAcceptanceCopy(form.data!.ID)
      await close(false)
    }
  }

  /**
   * For `.catch()` after a new application; always throws. If the server refused it, leaves out the places for which
   * others have applied, so that the next attempt sends the rest: without a network the user couldn't see them.
   */
  async function leaveOutTakenPlaces(error: unknown): Promise<never> {
    if (!refusalOf(error)) throw error
    const { record } = form.data!
    const { ProID, ProcessAcceptanceItemID } = record.ProcessAcceptanceModel
    const states = await fetchAcceptanceSiteStates(ProID, ProcessAcceptanceItemID).catch(logFailure)
    const taken = states && removeTakenPlaces(record, states)
    if (!taken) throw error
    await saveDraft().catch(logFailure)
    throw new UserError(`已去掉${taken}，请核对部位后再次申请`, { cause: error })
  }

  async function apply() {
    if (!form.data!.record.ProcessAcceptanceModel.AcceptanceAccountStr) {
      // Creates a new check at each tap, so that the page scrolls to the field again.
      mistake.value = createRequiredFieldCheck('AcceptanceAccountStr', NO_ACCEPTOR)
      return shell.toast(NO_ACCEPTOR)
    }
    if (lacksPhotos(assembled())) return shell.toast('请上传照片')
    if (isOffline()) {
      return run(async () => {
        await keep()
        shell.toast('当前无可用网络，已保存为草稿')
      }, false)
    }
    await run(async () => {
      // Saves the latest input: if the phone stops during the sending, the user can send this draft later, and it
      // replaces what has arrived.
      if (hasNews.value || draftKey.value === null) await saveDraft().catch(logFailure)
      await submit(ACCEPTANCE_LOG_TYPE.APPLIED, async ({ record, ...parts }) => {
        const { saveLocalTime } = record
        if (mode.value === ACCEPTANCE_FORM_MODE.NEW) {
          await PACreate({ ...record, ...parts }, { saveLocalTime }).catch(leaveOutTakenPlaces)
          return null
        }
        return (await PAUpdate({ ...record, ...parts }, { saveLocalTime }))?.ProcessAcceptanceModel ?? null
      })
    })
  }

  async function decide(IsPass: boolean) {
    if (lacksPhotos(assembled())) return shell.toast('请上传照片')
    if (warnIfOffline()) return
    await run(() =>
      submit(
        IsPass ? ACCEPTANCE_LOG_TYPE.PASSED : ACCEPTANCE_LOG_TYPE.REJECTED,
        ({ record: { ID: id, ProcessAcceptanceModel }, ...parts }) =>
          PAProcessAccepting({ ID: id, ProcessAcceptanceModel, IsPass, ...parts }, { saveLocalTime: key.value }),
      ),
    )
  }

  async function abolish() {
    if (warnIfOffline()) return
    if (!(await askToConfirm('操作确认', '是否确定作废这条验收记录？'))) return
    await run(async () => {
      await catchUp(ACCEPTANCE_LOG_TYPE.VOID)
      const news = await Abolished(ID, { saveLocalTime: key.value })
      await updateAcceptanceCopy(ID, news)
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
    [ACCEPTANCE_FORM_ACTION.SAVE_DRAFT]: () => run(keep, false),
    [ACCEPTANCE_FORM_ACTION.DELETE_DRAFT]: async () => {
      if (await askToConfirmLoss('草稿', '是否删除草稿？')) await run(drop, false)
    },
    [ACCEPTANCE_FORM_ACTION.APPLY]: apply,
    [ACCEPTANCE_FORM_ACTION.PASS]: () => decide(true),
    [ACCEPTANCE_FORM_ACTION.REJECT]: () => decide(false),
    [ACCEPTANCE_FORM_ACTION.VOID]: abolish,
    [ACCEPTANCE_FORM_ACTION.REASSIGN]: reassign,
  }
}

import { ref, watch } from 'vue'
import { shell } from '@shell'
import { EventUtil } from '@/app/events'
import { logFailure } from '@/app/failureLog'
import { isOffline, warnIfOffline } from '@/app/online'
import { refusalReasonUnlessUnreachable, textUnlessRefusedOrPhotosLost } from '@/components/failure'
import { mergeIntoNewestRecord } from '@/components/form/newest'
import { SUBMITTING_TEXT, UPLOADING_TEXT, uploadPhotos } from '@/components/photoUpload'
import { NativeUtil } from '@/native'
import { comparablePhotoAddress } from '@/native/transfers/onTheWay'
import { runWithWaitingLayer } from '@/native/waiting'
import { lastEditorAndTime } from '@/services/edits'
import {
  type InspectionBatchOverview,
  INSPECTION_CLASS_STATUS,
  downloadInspectionBatches,
  InspectionBatchInspectionBatchCancel,
  InspectionBatchInspectionBatchComplete,
  type InspectionBatchModel,
  InspectionBatchSupplementaryUpdate,
  numberedFiles,
  readStoredInspectionBatch,
  type StoredInspectionBatch,
  updateStoredInspectionBatch,
} from '@/services/specialInspection'
import { dayText, Utils } from '@/utils'
import { mergeThreeWay } from '@/utils/threeWay'
import type { TaskRunner } from './acting'
import { confirmAndCloseInspectionBatch } from './closing'
import type { InspectionPage } from './inspection'
import { uploadNewBatchPhotos, type EditedInspectionBatch, readEditedInspectionBatch } from './openBatch'

/** The event with which the form of a batch makes the inspection page reload the batch. */
export const REFRESH_BATCH_INFO_KEY = '_s_i_r_b_i_'

const overviewOf = (batch: EditedInspectionBatch, photos: readonly string[]): InspectionBatchOverview => ({
  InspectionBatchModel: {
    InspectionBatchID: batch.InspectionBatchID || null,
    InspectionTemplateID: batch.InspectionTemplateID,
    ConstructionArea: batch.ConstructionArea ?? null,
    FractionalFloating: batch.FractionalFloating,
    SituationDescription: batch.SituationDescription,
  },
  InspectionBatchImgList: numberedFiles(photos),
})

type Entries = Pick<
  EditedInspectionBatch,
  'ConstructionArea' | 'FractionalFloating' | 'SituationDescription' | 'ImageList'
>

/** Copies the fields that the inspector can edit, so that later input doesn't change the copy. */
const entriesOf = ({
  ConstructionArea,
  FractionalFloating,
  SituationDescription,
  ImageList,
}: EditedInspectionBatch): Entries =>
  Utils.objectCopy({ ConstructionArea, FractionalFloating, SituationDescription, ImageList })

/**
 * The entries as text, to find unsaved changes. Whether a photo is shown from the phone or the server doesn't count.
 */
const textOf = ({ ConstructionArea, FractionalFloating, SituationDescription, ImageList }: Entries) =>
  [ConstructionArea, FractionalFloating, SituationDescription, ...ImageList.map(comparablePhotoAddress)].join('\n')

/** Saves, finishes, reopens, edits and closes the batch as a whole. */
export function useInspectionBatchOverview(
  { currentBatch, classes, comprehensiveGroup, loadStates, followOthers }: InspectionPage,
  act: TaskRunner,
) {
  /** `begun` holds the entries as last read or saved, `lastAttempt` those of the last attempt to save. */
  let begun: Entries
  let lastAttempt: Entries | undefined
  const busy = ref(false)
  watch(
    currentBatch,
    (batch, last) => {
      if (!batch) return
      const before = begun
      begun = entriesOf(batch)
      // Keeps the user's unsaved entries when the batch is read again.
      if (last)
        Object.assign(
          batch,
          mergeThreeWay(before, entriesOf(last), entriesOf(batch), { idOf: comparablePhotoAddress }).value,
        )
    },
    { immediate: true, flush: 'sync' },
  )

  /**
   * Merges the user's entries into what colleagues have saved. Returns false if both have changed the same field and
   * the user wants to check first.
   */
  async function catchUp() {
    const batch = currentBatch.value!
    let now: EditedInspectionBatch | undefined
    async function read() {
      await downloadInspectionBatches()
      // Merges nothing if a colleague has closed the batch: the server refuses the entries and tells the user.
      if (!(await readStoredInspectionBatch(batch.InspectionBatchID))) return {}
      now = await readEditedInspectionBatch(batch.InspectionBatchID, true)
      return entriesOf(now)
    }
    const joined = await mergeIntoNewestRecord(
      begun,
      entriesOf(batch),
      { read, lastEditor: () => lastEditorAndTime(now ?? {}) },
      lastAttempt,
    )
    if (!joined) return false
    begun = joined.now
    Object.assign(batch, joined.values)
    return true
  }

  /** Applies the batch from the server's response to the page and to the phone's database. */
  async function take(answer: InspectionBatchModel, photos?: { pics: string[] }) {
    const batch = currentBatch.value!
    const fields: Partial<StoredInspectionBatch> = { ...answer, ...photos, PlanDate: dayText(answer.PlanDate) }
    await updateStoredInspectionBatch(batch.InspectionBatchID, fields).catch(logFailure)
    Object.assign(batch, fields)
  }

  async function send(isDone: boolean, tell: (progress: string) => void) {
    const batch = currentBatch.value!
    // Uploads new photos before merging: this may take minutes, in which colleagues can change the batch.
    await uploadNewBatchPhotos(batch.ImageList, tell)
    if (!(await catchUp())) return
    const added = batch.ImageList.filter(({ FileUrl }) => !FileUrl)
    const files = added.length ? await uploadPhotos(added, tell) : []
    // Marks the photos as uploaded before saving: if the response is lost, the batch doesn't show them twice.
    added.forEach((photo, place) => {
      photo.FileUrl = files[place]!.Address
    })
    const pics = batch.ImageList.flatMap(({ FileUrl }) => FileUrl || [])
    tell(SUBMITTING_TEXT)
    lastAttempt = entriesOf(batch)
    const action = isDone ? InspectionBatchInspectionBatchComplete : InspectionBatchSupplementaryUpdate
    const answer = await action({ PostContent: overviewOf(batch, pics) })
    await take(answer.InspectionBatchModel, { pics })
    begun = entriesOf(batch)
    shell.toast(isDone ? '提交成功' : '保存成功')
  }

  async function save(isDone: boolean) {
    const { IsOpenScore, ConstructionArea } = currentBatch.value!
    const isOpen = ({ InspectionTemplateChildID: id }: { InspectionTemplateChildID: string }) =>
      comprehensiveGroup[id]?.Status === INSPECTION_CLASS_STATUS.OPEN
    const isMissing = () => isDone && IsOpenScore && classes.value?.some(isOpen)
    // Reads the classes again: colleagues may have submitted theirs since.
    if (isMissing() && !isOffline()) await runWithWaitingLayer(loadStates).catch(logFailure)
    if (isMissing()) return shell.toast('分类未全部提交')
    if (IsOpenScore && !ConstructionArea) return shell.toast('请填入标段建筑面积')
    if (warnIfOffline()) return
    const failure = textUnlessRefusedOrPhotosLost(isDone ? '提交失败' : '保存失败')
    const task = async (tell: (progress: string) => void) => {
      busy.value = true
      await send(isDone, tell).finally(() => {
        busy.value = false
      })
    }
    await act(task, { text: UPLOADING_TEXT, failure, failed: followOthers })
  }

  return {
    busy,
    hasWork: () => Boolean(currentBatch.value) && textOf(currentBatch.value!) !== textOf(begun),
    forget() {
      const { ConstructionArea, FractionalFloating, SituationDescription, ImageList } = begun
      const entered = { ConstructionArea, FractionalFloating, SituationDescription, ImageList: [...ImageList] }
      Object.assign(currentBatch.value!, entered)
    },
    save: () => save(false),
    finish: () => save(true),
    async reopen() {
      const { InspectionBatchID } = currentBatch.value!
      await act(async () => take(await InspectionBatchInspectionBatchCancel({ PostContent: { InspectionBatchID } })), {
        text: null,
        failure: refusalReasonUnlessUnreachable('取消失败'),
      })
    },
    edit: () =>
      NativeUtil.openPage('inspectionBatchAdd', {
        InspectionBatchID: currentBatch.value!.InspectionBatchID,
        path: 'specialInspection',
        call: REFRESH_BATCH_INFO_KEY,
      }),
    async close() {
      if (!(await confirmAndCloseInspectionBatch(currentBatch.value!.InspectionBatchID))) return
      EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON, { path: 'inspectionBatchList', answered: true })
    },
  }
}

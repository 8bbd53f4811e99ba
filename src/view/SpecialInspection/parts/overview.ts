import { ref, watch } from 'vue'
import { shell } from '@shell'
import { EventUtil } from '@/app/events'
import { logFailure } from '@/app/failureLog'
import { isOffline, tellOffline } from '@/app/online'
import { bareReason, orPhotosLost } from '@/components/failure'
import { layOverNewest } from '@/components/form/newest'
import { SUBMITTING, UPLOADING, uploadPhotos } from '@/components/photoUpload'
import { NativeUtil } from '@/native'
import { photoName } from '@/native/transfers/onTheWay'
import { whileWaiting } from '@/native/waiting'
import { lastEditor } from '@/services/edits'
import {
  type BatchOverview,
  CLASS_STATUS,
  fetchBatches,
  InspectionBatchInspectionBatchCancel,
  InspectionBatchInspectionBatchComplete,
  type InspectionBatchModel,
  InspectionBatchSupplementaryUpdate,
  numbered,
  storedBatch,
  type StoredBatch,
  updateStoredBatch,
} from '@/services/specialInspection'
import { dayText, Utils } from '@/utils'
import { layOver } from '@/utils/threeWay'
import type { Act } from './acting'
import { closeBatch } from './closing'
import type { Inspection } from './inspection'
import { addressesOf, type OpenBatch, readBatch } from './openBatch'

/** By this event the form of the batch tells that it has changed. */
export const REFRESH_BATCH_INFO_KEY = '_s_i_r_b_i_'

const overviewOf = (batch: OpenBatch, photos: readonly string[]): BatchOverview => ({
  InspectionBatchModel: {
    InspectionBatchID: batch.InspectionBatchID || null,
    InspectionTemplateID: batch.InspectionTemplateID,
    ConstructionArea: batch.ConstructionArea ?? null,
    FractionalFloating: batch.FractionalFloating,
    SituationDescription: batch.SituationDescription,
  },
  InspectionBatchImgList: numbered(photos),
})

type Entries = Pick<OpenBatch, 'ConstructionArea' | 'FractionalFloating' | 'SituationDescription' | 'ImageList'>

/** What can be entered here, apart from what the page does with it. */
const entriesOf = ({ ConstructionArea, FractionalFloating, SituationDescription, ImageList }: OpenBatch): Entries =>
  Utils.objectCopy({ ConstructionArea, FractionalFloating, SituationDescription, ImageList })

/** A photo is the same with its copy on the phone and without. */
const textOf = ({ ConstructionArea, FractionalFloating, SituationDescription, ImageList }: Entries) =>
  [ConstructionArea, FractionalFloating, SituationDescription, ...ImageList.map(photoName)].join('\n')

/** What an inspector does with the batch as a whole. */
export function useOverview(
  { currentBatch, classes, comprehensiveGroup, loadStates, followOthers }: Inspection,
  act: Act,
) {
  /** As it was read, and as it went up last. */
  let begun: Entries
  let sent: Entries | undefined
  const busy = ref(false)
  watch(
    currentBatch,
    (batch, last) => {
      if (!batch) return
      const before = begun
      begun = entriesOf(batch)
      // Read anew behind his back, it keeps what he has entered.
      if (last) Object.assign(batch, layOver(before, entriesOf(last), entriesOf(batch), { idOf: photoName }).value)
    },
    { immediate: true, flush: 'sync' },
  )

  /** Lays what was entered here over what colleagues have saved. False where the user wants to look first. */
  async function catchUp() {
    const batch = currentBatch.value!
    let now: OpenBatch | undefined
    async function read() {
      await fetchBatches()
      // Of one that a colleague has closed meanwhile the server tells itself.
      if (!(await storedBatch(batch.InspectionBatchID))) return {}
      now = await readBatch(batch.InspectionBatchID, true)
      return entriesOf(now)
    }
    const joined = await layOverNewest(begun, entriesOf(batch), { read, changed: () => lastEditor(now ?? {}) }, sent)
    if (!joined) return false
    begun = joined.now
    Object.assign(batch, joined.values)
    return true
  }

  /** What the server answers is the batch from now on, here and on the phone. */
  async function take(answer: InspectionBatchModel, photos?: { pics: string[] }) {
    const batch = currentBatch.value!
    const fields: Partial<StoredBatch> = { ...answer, ...photos, PlanDate: dayText(answer.PlanDate) }
    await updateStoredBatch(batch.InspectionBatchID, fields).catch(logFailure)
    Object.assign(batch, fields)
  }

  async function send(isDone: boolean, tell: (progress: string) => void) {
    const batch = currentBatch.value!
    // That may take minutes, in which colleagues go on. Afterwards their addresses are known.
    await addressesOf(batch.ImageList, tell)
    if (!(await catchUp())) return
    const added = batch.ImageList.filter(({ FileUrl }) => !FileUrl)
    const files = added.length ? await uploadPhotos(added, tell) : []
    // From now on they are the server's, also when the next answer gets lost: read anew, the batch has them once.
    added.forEach((photo, place) => {
      photo.FileUrl = files[place]!.Address
    })
    const pics = batch.ImageList.flatMap(({ FileUrl }) => FileUrl || [])
    tell(SUBMITTING)
    sent = entriesOf(batch)
    const action = isDone ? InspectionBatchInspectionBatchComplete : InspectionBatchSupplementaryUpdate
    const answer = await action({ PostContent: overviewOf(batch, pics) })
    await take(answer.InspectionBatchModel, { pics })
    begun = entriesOf(batch)
    shell.toast(isDone ? '提交成功' : '保存成功')
  }

  async function save(isDone: boolean) {
    const { IsOpenScore, ConstructionArea } = currentBatch.value!
    const isOpen = ({ InspectionTemplateChildID: id }: { InspectionTemplateChildID: string }) =>
      comprehensiveGroup[id]?.Status === CLASS_STATUS.OPEN
    const isMissing = () => isDone && IsOpenScore && classes.value?.some(isOpen)
    // Colleagues may have submitted theirs since the page has read them.
    if (isMissing() && !isOffline()) await whileWaiting(loadStates).catch(logFailure)
    if (isMissing()) return shell.toast('分类未全部提交')
    if (IsOpenScore && !ConstructionArea) return shell.toast('请填入标段建筑面积')
    if (tellOffline()) return
    const failure = orPhotosLost(isDone ? '提交失败' : '保存失败')
    const task = async (tell: (progress: string) => void) => {
      busy.value = true
      await send(isDone, tell).finally(() => {
        busy.value = false
      })
    }
    await act(task, { text: UPLOADING, failure, failed: followOthers })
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
    /** Takes a finished batch up again. */
    async reopen() {
      const { InspectionBatchID } = currentBatch.value!
      await act(async () => take(await InspectionBatchInspectionBatchCancel({ PostContent: { InspectionBatchID } })), {
        text: null,
        failure: bareReason('取消失败'),
      })
    },
    edit: () =>
      NativeUtil.openPage('inspectionBatchAdd', {
        InspectionBatchID: currentBatch.value!.InspectionBatchID,
        path: 'specialInspection',
        call: REFRESH_BATCH_INFO_KEY,
      }),
    async close() {
      if (!(await closeBatch(currentBatch.value!.InspectionBatchID))) return
      EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON, { path: 'inspectionBatchList', answered: true })
    },
  }
}

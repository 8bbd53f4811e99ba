import { computed, ref, shallowRef } from 'vue'
import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import { warnIfOffline } from '@/app/online'
import { textUnlessRefusedOrPhotosLost } from '@/components/failure'
import { SUBMITTING_TEXT, UPLOADING_TEXT } from '@/components/photoUpload'
import type { GridPhoto } from '@/native/photos/gridPhotos'
import {
  type CheckItemNode,
  InspectionBatchRegistrationMeasureScore,
  createMeasureRegistration,
  numberedFiles,
} from '@/services/specialInspection'
import type { TaskRunner } from './acting'
import type { InspectionPage } from './inspection'
import { measurementSavedText, useItemMeasurement } from './measurement'
import { type ItemMeasurement, measurementOfItem, useMeasurementMerging } from './newestResult'
import {
  uploadNewBatchPhotos,
  type InspectionBatchPhoto,
  batchPhotoFromAddress,
  deleteUploadedPhotoFiles,
} from './openBatch'

/** The fields for a new measurement: empty numbers, and the photos of the item's last measurement. */
const entriesFor = (node?: CheckItemNode) => ({
  countNumber: '',
  burstNumber: '',
  measureImgList: (node?.Imgs ?? []).map(({ FileUrl }): GridPhoto => batchPhotoFromAddress(FileUrl)),
})

/** The dialog in which an item is measured. Keeps the entries of each item until they are sent or cancelled. */
export function useMeasureDialog(
  { currentClass, countScore, scoredClass, noteRefusal, loadResults }: InspectionPage,
  act: TaskRunner,
) {
  const showModel = ref(false)
  const currentItem = shallowRef<CheckItemNode>()
  const sending = shallowRef<CheckItemNode>()
  const { entries, result, mistake, cap } = useItemMeasurement(() => currentItem.value?.obj.Score)

  /** Unsent entries of the items that the dialog doesn't show at the moment. */
  const kept = new Map<CheckItemNode, ReturnType<typeof entriesFor>>()

  const overNewest = useMeasurementMerging()
  /** Each item's result before the user's entries, needed to merge them with a colleague's measurement. */
  const seen = new Map<CheckItemNode, ItemMeasurement>()

  function show(node?: CheckItemNode) {
    currentItem.value = node
    if (node && !kept.has(node)) seen.set(node, measurementOfItem(node))
    Object.assign(entries, (node && kept.get(node)) ?? entriesFor(node))
    if (node) kept.delete(node)
  }

  function clear(node = currentItem.value) {
    if (node) kept.delete(node)
    if (currentItem.value === node) show()
  }

  function open(node: CheckItemNode) {
    if (currentItem.value && currentItem.value !== node) kept.set(currentItem.value, { ...entries })
    if (currentItem.value !== node) show(node)
    entries.countNumber ||= String(node.obj.Points ?? '')
    showModel.value = true
  }

  /** Whether the user has entered something. The number of points doesn't count: the dialog fills it in. */
  const isBegun = ({ burstNumber, measureImgList }: ReturnType<typeof entriesFor>) =>
    Boolean(burstNumber) || measureImgList.some((photo: InspectionBatchPhoto) => !photo.FileUrl)

  async function send(tell: (progress: string) => void) {
    const [node, part, measurement] = [currentItem.value!, currentClass.value!, result.value]
    // Notes the class now: the user may open another one while photos upload.
    const place = scoredClass()
    const own = { Total: measurement.count, Burst: measurement.burst, photos: entries.measureImgList }
    const before = seen.get(node)
    await uploadNewBatchPhotos(own.photos, tell)
    const newest = await overNewest(place, node, own, before)
    if (!newest?.isOwn) return loadResults(part, true)
    const { photos } = newest.values
    const addresses = await uploadNewBatchPhotos(photos, tell)
    tell(SUBMITTING_TEXT)
    const PostContent = createMeasureRegistration(place, node, measurement, addresses)
    const answer = await InspectionBatchRegistrationMeasureScore({ PostContent })
    const { count: Total, burst: Burst, actualScore } = measurement
    node.obj.Points = Total
    Object.assign(node, { Total, Burst, Score: Number(actualScore), Imgs: numberedFiles(addresses) })
    countScore(part)
    shell.toast(measurementSavedText('提交成功', answer))
    // Clears the entries of this item only: the user may have opened the dialog for the next one.
    clear(node)
    deleteUploadedPhotoFiles(photos).catch(logFailure)
  }

  async function confirm() {
    if (sending.value) return shell.toast('上一项还在提交，请稍后再确认')
    cap()
    if (mistake()) return shell.toast(mistake())
    if (warnIfOffline()) return
    const part = currentClass.value!
    const task = async (tell: (progress: string) => void) => {
      sending.value = currentItem.value
      await send(tell).finally(() => {
        sending.value = undefined
      })
    }
    await act(task, {
      text: UPLOADING_TEXT,
      failure: textUnlessRefusedOrPhotosLost('提交失败'),
      failed: (error) => noteRefusal(error, part),
    })
  }

  return {
    showModel,
    currentItem,
    /** Whether the shown item is being sent. The dialog then blocks input, which would be lost. */
    busy: computed(() => sending.value !== undefined && sending.value === currentItem.value),
    entries,
    result,
    cap,
    open,
    confirm,
    clear,
    hasWork: () => [entries, ...kept.values()].some(isBegun),
  }
}

export type MeasureDialogState = ReturnType<typeof useMeasureDialog>

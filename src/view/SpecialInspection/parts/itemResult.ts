import { computed, ref } from 'vue'
import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import { UploadFailure } from '@/app/objectStorage'
import { warnIfOffline } from '@/app/online'
import { returnResultTo } from '@/components/chooser'
import { textUnlessRefusedOrPhotosLost, reloadIfRefused } from '@/components/failure'
import { useRecordSending } from '@/components/form/sending'
import { useUnsavedChangesGuard } from '@/components/leaving'
import { comparablePhotoAddress } from '@/native/transfers/onTheWay'
import { useQuery } from '@/router/query'
import {
  AWARDED_SCORING_TYPE,
  CheckItemService,
  INSPECTION_CLASS_STATUS,
  createItemRegistration,
  MEASURED_SCORING_TYPE,
  createMeasureRegistration,
} from '@/services/specialInspection'
import { UserError } from '@/utils/userError'
import { logAndToastFailure } from './acting'
import { measurementSavedText, useItemMeasurement } from './measurement'
import { type ItemMeasurement, measurementOfItem, useMeasurementMerging } from './newestResult'
import { uploadNewBatchPhotos, deleteUploadedPhotoFiles } from './openBatch'
import { askItemPoints, DEDUCTED_POINTS_TEXTS } from './points'
import type { CheckItemPageData } from './ways'

/** The verdict on an item: passed, or deducted (or awarded) points. `isQualified` is null without a verdict. */
function useJudgement({ IsQualified, Deduction, obj, ScoringType }: CheckItemPageData) {
  const isQualified = ref(IsQualified ? true : Deduction ? false : null)
  const deduction = ref(IsQualified ? 0 : Number(Deduction) || 0)
  const pointsText = computed(() => `${Number(ScoringType) === AWARDED_SCORING_TYPE ? '' : '-'}${deduction.value}分`)
  return {
    isQualified,
    deduction,
    pointsText,
    resultText: computed(() => (isQualified.value ? '合格' : isQualified.value === false ? pointsText.value : ' ')),
    pass() {
      isQualified.value = true
      deduction.value = 0
    },
    async deduct() {
      const points = await askItemPoints(obj, DEDUCTED_POINTS_TEXTS).catch((error: unknown) => {
        logAndToastFailure(error, undefined, '214')
        return null
      })
      if (points === null) return
      isQualified.value = false
      deduction.value = points
    },
  }
}

/** The result of one item, which its inspector can change while the class is open. */
export function useCheckItemResult(item: CheckItemPageData) {
  const { parent, call } = useQuery({ parent: 'text', call: 'text' })
  const judgement = useJudgement(item)
  const measurement = useItemMeasurement(() => item.obj.Score)
  const { entries, result, mistake, cap } = measurement
  const overNewest = useMeasurementMerging()
  const { busy, run, end, send, reloadOpenerOnLeave } = useRecordSending({
    logLabel: '393',
    done: () => returnResultTo(parent, call),
  })
  const isMeasured = Number(item.ScoringType) === MEASURED_SCORING_TYPE
  /** The result on which the user's entries are based, needed to merge them with a colleague's. */
  let seen = measurementOfItem(item)
  if (isMeasured) showMeasured({ ...seen, Total: item.obj.Points })

  function showMeasured({ Total, Burst, photos }: ItemMeasurement) {
    Object.assign(entries, {
      countNumber: String(Total ?? ''),
      burstNumber: String(Burst ?? ''),
      measureImgList: [...photos],
    })
  }

  const beginAnew = useUnsavedChangesGuard(() => [
    judgement.isQualified.value,
    judgement.deduction.value,
    entries.countNumber,
    entries.burstNumber,
    entries.measureImgList.map(comparablePhotoAddress),
  ])

  function showTheirs(now: ItemMeasurement, values: ItemMeasurement) {
    seen = now
    showMeasured(now)
    beginAnew()
    // Adds the user's own new photos to the colleague's result. After `beginAnew` they count as unsaved changes.
    showMeasured(values)
    shell.toast('其他人已更新该项结果，请核对后再保存')
  }

  const sendPhotos = (photos: ItemMeasurement['photos']) =>
    uploadNewBatchPhotos(photos, () => undefined).catch((error: unknown) => {
      throw error instanceof UploadFailure ? error : new UserError('远端状态异常，无法完成图片上传')
    })

  async function sendMeasurement({ photos }: ItemMeasurement, scored: Parameters<typeof createMeasureRegistration>[2]) {
    const addresses = await sendPhotos(photos)
    const answer = await CheckItemService.InspectionBatchRegistrationMeasureScore({
      PostContent: createMeasureRegistration(item, item, scored, addresses),
    })
    await deleteUploadedPhotoFiles(photos).catch(logFailure)
    return measurementSavedText('保存成功', answer)
  }

  async function sendJudgement() {
    const { isQualified, deduction } = judgement
    const PostContent = createItemRegistration(item, item, isQualified.value, deduction.value)
    await CheckItemService.InspectionBatchRegistrationScore({ PostContent })
    return '保存成功'
  }

  async function post(save: () => Promise<string>) {
    // After a refusal the page behind reloads: a colleague may have submitted the class.
    end('sent', await send(() => save().catch(reloadIfRefused(reloadOpenerOnLeave)), null))
  }

  async function saveMeasurement() {
    // Copies the checked entries, so that later input doesn't change what is sent.
    const typed = { ...result.value, actualScore: Number(result.value.actualScore) }
    const measured = { Total: typed.count, Burst: typed.burst, photos: [...entries.measureImgList] }
    // Uploads photos before merging: this may take minutes, in which a colleague can measure the item.
    await sendPhotos(measured.photos)
    const newest = await overNewest(item, item, measured, seen)
    // Makes the page behind reload, so that it shows the colleague's measurement.
    if (!newest?.isOwn) reloadOpenerOnLeave()
    if (!newest) return
    if (!newest.isOwn) return showTheirs(newest.now, newest.values)
    await post(() => sendMeasurement(newest.values, typed))
  }

  const isOpen = item.Status === INSPECTION_CLASS_STATUS.OPEN
  const canSave = isOpen && item.jurisdiction && item.IsOpenScore

  async function save() {
    if (busy.value || warnIfOffline()) return
    cap()
    if (isMeasured && mistake()) return shell.toast(mistake())
    await run(isMeasured ? saveMeasurement : () => post(sendJudgement), textUnlessRefusedOrPhotosLost('提交失败'))
  }

  return {
    ...judgement,
    ...measurement,
    busy,
    save,
    isMeasured,
    isOpen,
    isAwarded: Number(item.ScoringType) === AWARDED_SCORING_TYPE,
    canSave,
  }
}

export type CheckItemResult = ReturnType<typeof useCheckItemResult>

import { computed, ref } from 'vue'
import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import { UploadFailure } from '@/app/objectStorage'
import { tellOffline } from '@/app/online'
import { answerTo } from '@/components/chooser'
import { orPhotosLost, reloadIfRefused } from '@/components/failure'
import { useSending } from '@/components/form/sending'
import { useEntryGuard } from '@/components/leaving'
import { photoName } from '@/native/transfers/onTheWay'
import { useQuery } from '@/router/query'
import {
  AWARDING,
  CheckItemService,
  CLASS_STATUS,
  itemRegistration,
  MEASURING,
  measureRegistration,
} from '@/services/specialInspection'
import { UserError } from '@/utils/userError'
import { logAndTell } from './acting'
import { arrivalText, useMeasurement } from './measurement'
import { type Result, resultOf, useNewestResults } from './newestResult'
import { addressesOf, releaseSent } from './openBatch'
import { askPoints, DEDUCTED } from './points'
import type { ItemHandOver } from './ways'

/** Passed, or with fewer points than there are; null while nobody has judged the item. */
function useJudgement({ IsQualified, Deduction, obj, ScoringType }: ItemHandOver) {
  const isQualified = ref(IsQualified ? true : Deduction ? false : null)
  const deduction = ref(IsQualified ? 0 : Number(Deduction) || 0)
  const pointsText = computed(() => `${Number(ScoringType) === AWARDING ? '' : '-'}${deduction.value}分`)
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
      const points = await askPoints(obj, DEDUCTED).catch((error: unknown) => {
        logAndTell(error, undefined, '214')
        return null
      })
      if (points === null) return
      isQualified.value = false
      deduction.value = points
    },
  }
}

/** The result of one item, which its inspector can change until the class is submitted. */
export function useItemResult(item: ItemHandOver) {
  const { parent, call } = useQuery({ parent: 'text', call: 'text' })
  const judgement = useJudgement(item)
  const measurement = useMeasurement(() => item.obj.Score)
  const { entries, result, mistake, cap } = measurement
  const overNewest = useNewestResults()
  const { busy, run, end, send, noteNews } = useSending({ line: '393', done: () => answerTo(parent, call) })
  const isMeasured = Number(item.ScoringType) === MEASURING
  /** On which the user goes on. */
  let seen = resultOf(item)
  if (isMeasured) showMeasured({ ...seen, Total: item.obj.Points })

  function showMeasured({ Total, Burst, photos }: Result) {
    Object.assign(entries, {
      countNumber: String(Total ?? ''),
      burstNumber: String(Burst ?? ''),
      measureImgList: [...photos],
    })
  }

  const beginAnew = useEntryGuard(() => [
    judgement.isQualified.value,
    judgement.deduction.value,
    entries.countNumber,
    entries.burstNumber,
    entries.measureImgList.map(photoName),
  ])

  function showTheirs(now: Result, values: Result) {
    seen = now
    showMeasured(now)
    beginAnew()
    // Photos that he has added himself are still to be saved.
    showMeasured(values)
    shell.toast('其他人已更新该项结果，请核对后再保存')
  }

  const sendPhotos = (photos: Result['photos']) =>
    addressesOf(photos, () => undefined).catch((error: unknown) => {
      throw error instanceof UploadFailure ? error : new UserError('远端状态异常，无法完成图片上传')
    })

  async function sendMeasurement({ photos }: Result, sent: Parameters<typeof measureRegistration>[2]) {
    const addresses = await sendPhotos(photos)
    const answer = await CheckItemService.InspectionBatchRegistrationMeasureScore({
      PostContent: measureRegistration(item, item, sent, addresses),
    })
    await releaseSent(photos).catch(logFailure)
    return arrivalText('保存成功', answer)
  }

  async function sendJudgement() {
    const { isQualified, deduction } = judgement
    const PostContent = itemRegistration(item, item, isQualified.value, deduction.value)
    await CheckItemService.InspectionBatchRegistrationScore({ PostContent })
    return '保存成功'
  }

  async function post(save: () => Promise<string>) {
    // A colleague may have submitted the class: the page behind has to show that.
    end('sent', await send(() => save().catch(reloadIfRefused(noteNews)), null))
  }

  async function saveMeasurement() {
    // Whoever types on meanwhile doesn't change what was checked.
    const typed = { ...result.value, actualScore: Number(result.value.actualScore) }
    const measured = { Total: typed.count, Burst: typed.burst, photos: [...entries.measureImgList] }
    // That may take minutes, in which a colleague may measure the item, too.
    await sendPhotos(measured.photos)
    const newest = await overNewest(item, item, measured, seen)
    // The page behind shows what a colleague has measured.
    if (!newest?.isOwn) noteNews()
    if (!newest) return
    if (!newest.isOwn) return showTheirs(newest.now, newest.values)
    await post(() => sendMeasurement(newest.values, typed))
  }

  const isOpen = item.Status === CLASS_STATUS.OPEN
  const canSave = isOpen && item.jurisdiction && item.IsOpenScore

  async function save() {
    if (busy.value || tellOffline()) return
    cap()
    if (isMeasured && mistake()) return shell.toast(mistake())
    await run(isMeasured ? saveMeasurement : () => post(sendJudgement), orPhotosLost('提交失败'))
  }

  return {
    ...judgement,
    ...measurement,
    busy,
    save,
    isMeasured,
    isOpen,
    isAwarded: Number(item.ScoringType) === AWARDING,
    canSave,
  }
}

export type ItemResult = ReturnType<typeof useItemResult>

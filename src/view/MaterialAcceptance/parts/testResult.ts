import { shallowRef } from 'vue'
import { EventUtil } from '@/app/events'
import { reloadIfRefused } from '@/components/failure'
import { type Form, newSaveTime, orPhotosLost, useForm } from '@/components/form'
import { SUBMITTING, UPLOADING, uploadPhotos } from '@/components/photoUpload'
import { isConfirmed } from '@/native/confirming'
import type { GridPhoto } from '@/native/photos/gridPhotos'
import {
  assertMaterialSeen,
  forgetPhotos,
  getMaterialAcceptanceDetail,
  materialAcceptanceInspection,
  seenTracks,
  type MaterialStepName,
} from '@/services/materialAcceptance'
import { Overtaken } from '@/sync/seen'
import { UserError } from '@/utils/userError'
import { MATERIAL_ACCEPTANCE_EDIT_KEY, type ShownMaterial } from './materialRecord'

interface ResultValues {
  Content: string
  pics: GridPhoto[]
}

/** What a laboratory test can end with. */
export const testResults = [
  { step: 'passTest', text: '送检合格', result: 1 },
  { step: 'repeatTest', text: '送检不合格并二次送检', result: 2 },
  { step: 'failTest', text: '送检不合格并退场', result: 3 },
] as const satisfies { step: MaterialStepName; text: string; result: number }[]

type Result = (typeof testResults)[number]['result']

export function useTestResult(record: () => ShownMaterial, entered: () => void) {
  const { MaterialAcceptanceID } = record().model
  const result = shallowRef<Result>(1)
  const saveLocalTime = newSaveTime()
  /** What went to the server last. Without an answer it may stand there. */
  let sent: Result | undefined

  /** The page behind shows what is new, and the form stays. */
  const assertSeen = () =>
    assertMaterialSeen(MaterialAcceptanceID, seenTracks(record().tracks, true), true).catch((error: unknown) => {
      if (error instanceof Overtaken) EventUtil.trigger(MATERIAL_ACCEPTANCE_EDIT_KEY)
      throw error
    })

  /** Whoever has thought better of a result that seemed lost would enter both. */
  async function refuseSecond() {
    if (!sent || sent === result.value) return
    const {
      MaterialAcceptanceModel: { InspectionStatus },
    } = await getMaterialAcceptanceDetail(MaterialAcceptanceID)
    if (Number(InspectionStatus) === Number(record().model.InspectionStatus)) return
    EventUtil.trigger(MATERIAL_ACCEPTANCE_EDIT_KEY)
    throw new UserError('送检结果已更新，请核对后再提交')
  }

  const form: Form<ResultValues> = useForm<ResultValues>({
    values: { Content: '', pics: [] },
    checks: [[({ pics }) => pics.length, '需要至少拍摄或选择一张图片']],
    agree: () => isConfirmed('提示', '是否确定提交此操作？', '提交'),
    async send({ Content, pics }, tell) {
      await refuseSecond()
      const files = await uploadPhotos(pics, tell)
      tell(SUBMITTING)
      await assertSeen()
      record().isOutdated = true
      sent = result.value
      await materialAcceptanceInspection(
        {
          MaterialAcceptanceTracking: { Content, MaterialAcceptanceID },
          MaterialImagesList: files.map(({ Address: FileUrl }) => ({ FileUrl })),
          IsInspection: result.value,
        },
        { saveLocalTime },
      ).catch(reloadIfRefused(() => EventUtil.trigger(MATERIAL_ACCEPTANCE_EDIT_KEY)))
      await forgetPhotos({ pics, imgTree: [] })
    },
    done: entered,
    texts: { waiting: UPLOADING, sent: '', failed: orPhotosLost('提交失败') },
  })

  return {
    form,
    enter(chosen: Result) {
      if (form.busy) return
      result.value = chosen
      return form.submit()
    },
  }
}

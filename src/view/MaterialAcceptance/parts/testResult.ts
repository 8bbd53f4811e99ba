import { shallowRef } from 'vue'
import { EventUtil } from '@/app/events'
import { reloadIfRefused } from '@/components/failure'
import { type Form, newSaveLocalTime, textUnlessRefusedOrPhotosLost, useForm } from '@/components/form'
import { SUBMITTING_TEXT, UPLOADING_TEXT, uploadPhotos } from '@/components/photoUpload'
import { askToConfirm } from '@/native/confirming'
import type { GridPhoto } from '@/native/photos/gridPhotos'
import {
  deleteSentPhotoFiles,
  getMaterialAcceptanceDetail,
  materialAcceptanceInspection,
  lastSeenMaterialBatchEventId,
  type MaterialStepName,
  readUnchangedMaterialBatch,
} from '@/services/materialAcceptance'
import { ChangedByOthersError } from '@/sync/seen'
import { UserError } from '@/utils/userError'
import { MATERIAL_ACCEPTANCE_EDIT_KEY, type ShownMaterialBatch } from './materialRecord'

interface ResultValues {
  Content: string
  pics: GridPhoto[]
}

/** The possible results of a laboratory test. `result` is the number that the server expects. */
export const laboratoryTestResults = [
  { step: 'passTest', text: '送检合格', result: 1 },
  { step: 'repeatTest', text: '送检不合格并二次送检', result: 2 },
  { step: 'failTest', text: '送检不合格并退场', result: 3 },
] as const satisfies { step: MaterialStepName; text: string; result: number }[]

type Result = (typeof laboratoryTestResults)[number]['result']

export function useLaboratoryResultForm(record: () => ShownMaterialBatch, entered: () => void) {
  const { MaterialAcceptanceID } = record().model
  const result = shallowRef<Result>(1)
  const saveLocalTime = newSaveLocalTime()
  /** The result that was sent last. Without a response it may still have arrived. */
  let sentResult: Result | undefined

  /** Throws if another user has entered a test result meanwhile. The batch is then reloaded, and the form stays. */
  const assertSeen = () =>
    readUnchangedMaterialBatch(MaterialAcceptanceID, lastSeenMaterialBatchEventId(record().tracks, true), true).catch(
      (error: unknown) => {
        if (error instanceof ChangedByOthersError) EventUtil.trigger(MATERIAL_ACCEPTANCE_EDIT_KEY)
        throw error
      },
    )

  /** Throws if a different result, sent before without a response, has arrived: the batch would get two results. */
  async function refuseSecond() {
    if (!sentResult || sentResult === result.value) return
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
    confirmSending: () => askToConfirm('提示', '是否确定提交此操作？', '提交'),
    async send({ Content, pics }, tell) {
      await refuseSecond()
      const files = await uploadPhotos(pics, tell)
      tell(SUBMITTING_TEXT)
      await assertSeen()
      record().isOutdated = true
      sentResult = result.value
      await materialAcceptanceInspection(
        {
          MaterialAcceptanceTracking: { Content, MaterialAcceptanceID },
          MaterialImagesList: files.map(({ Address: FileUrl }) => ({ FileUrl })),
          IsInspection: result.value,
        },
        { saveLocalTime },
      ).catch(reloadIfRefused(() => EventUtil.trigger(MATERIAL_ACCEPTANCE_EDIT_KEY)))
      await deleteSentPhotoFiles({ pics, imgTree: [] })
    },
    done: entered,
    texts: { waiting: UPLOADING_TEXT, sent: '', failed: textUnlessRefusedOrPhotosLost('提交失败') },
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

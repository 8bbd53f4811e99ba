import { type FormOptions, useForm } from '@/components/form'
import { ENUMS } from '@/config/enums'
import { NativeUtil } from '@/native'
import type { PhotoRecord } from '@/native/photos/records'
import { newSaveTime, ProblemTrackingService, STEP, type StepKind } from '@/services/checkProblems'

/** By this event a record hears that the user has removed it from the phone. */
export const DELETED = 'mainDataIsDeleted'

export interface StepValues {
  saveLocalTime: string
  Content: string
  pics: PhotoRecord[]
}

interface Step {
  CheckProblemID: string
  kind: StepKind
  /** What is said when a reply has no photo. */
  noPhoto: string
  /** Without a network the step waits on the phone. */
  canWait?: boolean
}

/** What a person says to a problem, and so moves it on. */
export function useStepForm(
  { CheckProblemID, kind, noPhoto, canWait }: Step, options: Pick<FormOptions<StepValues>, 'done' | 'tooLate' | 'texts'>,
) {
  NativeUtil.setNativeTitleText(ENUMS.CHECK_PROBLEM_RECORD_STATUS[kind]?.text ?? '未知操作')

  const stepOf = (values: StepValues) => ({ ...values, CheckProblemID, ProblemTrackingType: kind })

  return useForm<StepValues>({
    values: { saveLocalTime: newSaveTime(), Content: '', pics: [] },
    checks: [
      [({ Content }) => Content.trim(), '请输入内容'],
      [({ pics }) => kind !== STEP.REPLY || pics.length, noPhoto, '照片'],
    ],
    send: (values, tell) => ProblemTrackingService.submitTracking(stepOf(values), (percent) => {
      if (values.pics.length) tell(`正在上传${Math.trunc(percent)}%`)
    }),
    queue: canWait ? (values) => ProblemTrackingService.saveLocalTracking(stepOf(values)) : undefined,
    ...options,
  })
}

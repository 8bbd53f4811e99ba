import { pagePath } from '@/app/pagePath'
import { type FormOptions, useForm } from '@/components/form'
import { ENUMS } from '@/config/enums'
import { NativeUtil } from '@/native'
import type { PhotoRecord } from '@/native/photos/records'
import {
  newSaveTime, ProblemTrackingService, STEP, type StepKind, UnfinishedStepService,
} from '@/services/checkProblems'
import { Utils } from '@/utils'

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
  const forget = () => UnfinishedStepService.remove(CheckProblemID, kind)

  async function resume() {
    const begun = await UnfinishedStepService.read(CheckProblemID, kind)
    return begun && { saveLocalTime: begun.saveLocalTime, Content: begun.Content, pics: begun.pics }
  }

  async function queue(values: StepValues) {
    await ProblemTrackingService.saveLocalTracking(stepOf(values))
    await forget().catch((error: unknown) => Utils.showErrorTips(error, pagePath()))
  }

  return useForm<StepValues>({
    values: { saveLocalTime: newSaveTime(), Content: '', pics: [] },
    checks: [
      [({ Content }) => Content.trim(), '请输入内容'],
      [({ pics }) => kind !== STEP.REPLY || pics.length, noPhoto],
    ],
    send: (values, tell) => ProblemTrackingService.submitTracking(stepOf(values), (percent) => {
      if (values.pics.length) tell(`正在上传${Math.trunc(percent)}%`)
    }),
    queue: canWait ? queue : undefined,
    draft: {
      save: (values) => UnfinishedStepService.keep(stepOf(values)),
      remove: forget,
      undo: forget,
      resume,
      checks: [[({ Content, pics }) => Content.trim() || pics.length, '请输入内容']],
      onLeave: 'ask',
    },
    ...options,
    texts: { drafted: '已保存，下次打开时可以继续', ...options.texts },
  })
}

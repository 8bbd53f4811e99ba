import { logFailure } from '@/app/failureLog'
import { askAboutMobileData } from '@/app/mobileData'
import { EventUtil } from '@/app/events'
import { isFileUploadError } from '@/app/objectStorage/failure'
import { isDefiniteRefusal, isServerUnreachable, refusalOf, RESPONSE_STATE } from '@/app/request'
import { returnResultTo } from '@/components/chooser'
import { newSaveLocalTime } from '@/components/form'
import { type TextAndPhotoStepValues, useTextAndPhotoStepForm } from '@/components/recordForm'
import { useQuery } from '@/router/query'
import {
  FailedProblemSteps,
  type LocalProblemStep,
  ProblemTrackingService,
  PROBLEM_STEP,
  type ProblemStepKind,
} from '@/services/checkProblems'
import { ChangedByOthersError } from '@/sync/seen'
import { UserError } from '@/utils/userError'
import { followUpSteps } from './steps'

/**
 * The message shown when the form closes after a failure. Empty if the request layer has said that the server is
 * unreachable.
 */
function failureText(error: unknown): string {
  if (error instanceof UserError) return error.message
  if (isFileUploadError(error)) return '上传图片失败'
  if (isServerUnreachable(error)) return ''
  return refusalOf(error)?.State === RESPONSE_STATE.ALREADY_HANDLED ? '该问题已被其他人处理' : '提交失败'
}

const isMobile = () => EventUtil.NETWORK.NOW === EventUtil.NETWORK.CELLULAR

async function confirmSending() {
  return !isMobile() || (await askAboutMobileData('上传将消耗一定流量，是否立即上传？', ['立即上传', '取消'], 0)) === 0
}

/**
 * The form for a step on a problem, such as a reply. It also closes if the step can't be sent: the step then stays on
 * the phone, and the form begins with its text and photos when the user takes the same step again. After a
 * `ChangedByOthersError` the form stays open.
 */
export function useProblemFollowUpForm() {
  const { CheckProblemID, path, ProblemTrackingType } = useQuery({
    CheckProblemID: 'text',
    path: 'text',
    ProblemTrackingType: 'text',
  })
  const kind = Number(ProblemTrackingType) as ProblemStepKind
  const isReply = kind === PROBLEM_STEP.REPLY
  const step = { CheckProblemID, ProblemTrackingType } as Pick<
    LocalProblemStep,
    'CheckProblemID' | 'ProblemTrackingType'
  >
  let kept: LocalProblemStep | undefined
  let ending = ''

  async function send({ saveLocalTime, Content, pics, seen }: TextAndPhotoStepValues) {
    try {
      await ProblemTrackingService.submitTracking({
        CheckProblemID,
        Content,
        pics,
        saveLocalTime,
        seen,
        // A closing is sent as an agreement: with that step the creator can end a problem before it is rectified.
        ProblemTrackingType: kind === PROBLEM_STEP.CLOSE ? PROBLEM_STEP.AGREE : step.ProblemTrackingType,
      })
      ending = '提交成功'
    } catch (error) {
      if (error instanceof ChangedByOthersError) throw error
      logFailure(error)
      // After a refusal the next attempt is a new step with a new key. After other failures it keeps the key, since the
      // server may already have this step.
      const key = isDefiniteRefusal(error) ? newSaveLocalTime() : saveLocalTime
      await FailedProblemSteps.keep({ ...step, saveLocalTime: key, Content, pics, seen })
      if (kept && kept.saveLocalTime !== key) await FailedProblemSteps.remove(kept).catch(logFailure)
      ending = failureText(error)
      return
    }
    if (kept) await FailedProblemSteps.remove(kept).catch(logFailure)
  }

  const form = useTextAndPhotoStepForm({
    title: followUpSteps[kind]?.title,
    noPhoto: isReply && '必须上传图片',
    confirmSending,
    send,
    async loadRecord() {
      kept = await FailedProblemSteps.find(step)
      return kept && { saveLocalTime: kept.saveLocalTime, Content: kept.Content, pics: kept.pics }
    },
    done: () => returnResultTo(path, EventUtil.ENUMS.REFRESH_LIST),
    texts: {
      get sent() {
        return ending
      },
    },
  })
  return { form, isReply }
}

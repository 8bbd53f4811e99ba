import { logFailure } from '@/app/failureLog'
import { askAboutData } from '@/app/mobileData'
import { EventUtil } from '@/app/events'
import { isFileFailure } from '@/app/objectStorage/failure'
import { isUnreachable, refusalOf, STATE } from '@/app/request'
import { answerTo } from '@/components/chooser'
import { newSaveTime } from '@/components/form'
import { type StepValues, useStepForm } from '@/components/recordForm'
import { useQuery } from '@/router/query'
import { KeptSteps, type LocalStep, ProblemTrackingService, STEP, type StepKind } from '@/services/checkProblems'
import { Overtaken } from '@/sync/seen'
import { UserError } from '@/utils/userError'
import { steps } from './steps'

/** What follows the request layer's own words. */
function failureText(error: unknown): string {
  if (error instanceof UserError) return error.message
  if (isFileFailure(error)) return '上传图片失败'
  if (isUnreachable(error)) return ''
  return refusalOf(error)?.State === STATE.ALREADY_HANDLED ? '该问题已被其他人处理' : '提交失败'
}

const isMobile = () => EventUtil.NETWORK.NOW === EventUtil.NETWORK.CELLULAR

async function agree() {
  return !isMobile() || (await askAboutData('上传将消耗一定流量，是否立即上传？', ['立即上传', '取消'], 0)) === 0
}

/**
 * Says something to a problem that is followed up. The page closes whatever has come of it, and the record shows whether
 * it has arrived; what hasn't is found again when the same is to be said once more.
 */
export function useFollowUpForm() {
  const { CheckProblemID, path, ProblemTrackingType } = useQuery({
    CheckProblemID: 'text',
    path: 'text',
    ProblemTrackingType: 'text',
  })
  const kind = Number(ProblemTrackingType) as StepKind
  const isReply = kind === STEP.REPLY
  const step = { CheckProblemID, ProblemTrackingType } as Pick<LocalStep, 'CheckProblemID' | 'ProblemTrackingType'>
  let kept: LocalStep | undefined
  let ending = ''

  async function send({ saveLocalTime, Content, pics, seen }: StepValues) {
    try {
      await ProblemTrackingService.submitTracking({
        CheckProblemID,
        Content,
        pics,
        saveLocalTime,
        seen,
        // The server closes a problem by an agreement.
        ProblemTrackingType: kind === STEP.CLOSE ? STEP.AGREE : step.ProblemTrackingType,
      })
      ending = '提交成功'
    } catch (error) {
      if (error instanceof Overtaken) throw error
      logFailure(error)
      // A refusal tells of others: what is said then is a step of its own.
      const key = refusalOf(error) ? newSaveTime() : saveLocalTime
      await KeptSteps.keep({ ...step, saveLocalTime: key, Content, pics, seen })
      if (kept && kept.saveLocalTime !== key) await KeptSteps.forget(kept).catch(logFailure)
      ending = failureText(error)
      return
    }
    if (kept) await KeptSteps.forget(kept).catch(logFailure)
  }

  const form = useStepForm({
    title: steps[kind]?.title,
    noPhoto: isReply && '必须上传图片',
    agree,
    send,
    async start() {
      kept = await KeptSteps.find(step)
      return kept && { saveLocalTime: kept.saveLocalTime, Content: kept.Content, pics: kept.pics }
    },
    done: () => answerTo(path, EventUtil.ENUMS.REFRESH_LIST),
    texts: {
      get sent() {
        return ending
      },
    },
  })
  return { form, isReply }
}

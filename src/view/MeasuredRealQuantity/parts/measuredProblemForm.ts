import { EventUtil } from '@/app/events'
import { answerTo } from '@/components/chooser'
import { type Form, keptRecord, type Outcome, useForm } from '@/components/form'
import { foundProblemOf, type FoundValues, useFoundChoices } from '@/components/problemForm'
import { NativeUtil } from '@/native'
import { useQuery } from '@/router/query'
import { CheckProblemService } from '@/services/checkProblems'
import { MISSION_STATUS } from '@/sync/missionStatus'
import { emptyMeasured, keepRecent, measuredChecks, measuredDraft, newMeasured } from './measuredProblem'

const { REFRESH_LIST, CHECK_UPLOADED } = EventUtil.ENUMS
const { OFFLINE, CELLULAR } = EventUtil.NETWORK

const isOn = (network: string) => EventUtil.NETWORK.NOW === network

/** The form for a problem that a measurement has found. Sends it, or saves it on the phone. */
export function useMeasuredProblem() {
  const { saveLocalTime, path } = useQuery({ saveLocalTime: 'text', path: 'text' })
  const kept = keptRecord(CheckProblemService.drafts, (values: FoundValues) =>
    foundProblemOf(values, MISSION_STATUS.DRAFT),
  )

  async function start() {
    if (saveLocalTime) {
      const draft = await kept.open(saveLocalTime).catch(() => undefined)
      return { ...measuredDraft(draft), saveLocalTime }
    }
    const values = newMeasured()
    if (!values) throw new Error('nothing was measured')
    return values
  }

  function done(outcome: Outcome) {
    if (outcome === 'queued') NativeUtil.triggerIn('index', CHECK_UPLOADED)
    if (outcome === 'drafted' || outcome === 'removed') NativeUtil.triggerIn('needHandle', REFRESH_LIST)
    answerTo(path, REFRESH_LIST)
  }

  const form: Form<FoundValues> = useForm({
    values: emptyMeasured,
    start,
    startFailure: '参数错误',
    checks: measuredChecks,
    async send(values) {
      keepRecent(values)
      await CheckProblemService.CreateBatchProblem(foundProblemOf(values, MISSION_STATUS.WAITING))
    },
    async queue(values) {
      keepRecent(values)
      await CheckProblemService.drafts.wait(foundProblemOf(values, MISSION_STATUS.WAITING))
    },
    draft: {
      ...kept.draft,
      onLeave: 'ask',
      hasWork: (values) => values.saveLocalTime,
    },
    done,
    texts: {
      get sent() {
        return isOn(CELLULAR) ? '上传成功' : '提交成功'
      },
      get queued() {
        return isOn(OFFLINE) ? '当前无网络，已保存为待上传' : '已保存为待上传'
      },
      removed: '删除成功！',
      unsaved: '问题还没有保存，是否继续退出页面？',
    },
  })
  return { form, choices: useFoundChoices(form.values, 'realQuantityCheckProblemAdd'), isDraft: Boolean(saveLocalTime) }
}

import { EventUtil } from '@/app/events'
import { returnResultTo } from '@/components/chooser'
import { type Form, createLocalRecordDraftOptions, type FormOutcome, useForm } from '@/components/form'
import {
  localProblemFromFoundProblemValues,
  type FoundProblemValues,
  useFoundProblemChoosers,
} from '@/components/problemForm'
import { NativeUtil } from '@/native'
import { useQuery } from '@/router/query'
import { CheckProblemService } from '@/services/checkProblems'
import { MISSION_STATUS } from '@/sync/missionStatus'
import {
  emptyMeasuredProblem,
  storeRecentMeasuredProblemChoices,
  measuredProblemChecks,
  measuredProblemFromDraft,
  createProblemFromMeasurement,
} from './measuredProblem'

const { REFRESH_LIST, CHECK_UPLOADED } = EventUtil.ENUMS
const { OFFLINE, CELLULAR } = EventUtil.NETWORK

const isOn = (network: string) => EventUtil.NETWORK.NOW === network

/** The form for a problem that a measurement has found. Sends it, or saves it on the phone. */
export function useMeasuredProblemForm() {
  const { saveLocalTime, path } = useQuery({ saveLocalTime: 'text', path: 'text' })
  const kept = createLocalRecordDraftOptions(CheckProblemService.drafts, (values: FoundProblemValues) =>
    localProblemFromFoundProblemValues(values, MISSION_STATUS.DRAFT),
  )

  async function loadRecord() {
    if (saveLocalTime) {
      const draft = await kept.open(saveLocalTime).catch(() => undefined)
      return { ...measuredProblemFromDraft(draft), saveLocalTime }
    }
    const values = createProblemFromMeasurement()
    if (!values) throw new Error('nothing was measured')
    return values
  }

  function done(outcome: FormOutcome) {
    if (outcome === 'queued') NativeUtil.triggerIn('index', CHECK_UPLOADED)
    if (outcome === 'drafted' || outcome === 'removed') NativeUtil.triggerIn('needHandle', REFRESH_LIST)
    returnResultTo(path, REFRESH_LIST)
  }

  const form: Form<FoundProblemValues> = useForm({
    values: emptyMeasuredProblem,
    loadRecord,
    loadFailure: '参数错误',
    checks: measuredProblemChecks,
    async send(values) {
      storeRecentMeasuredProblemChoices(values)
      await CheckProblemService.CreateBatchProblem(localProblemFromFoundProblemValues(values, MISSION_STATUS.WAITING))
    },
    async queue(values) {
      storeRecentMeasuredProblemChoices(values)
      await CheckProblemService.drafts.wait(localProblemFromFoundProblemValues(values, MISSION_STATUS.WAITING))
    },
    draft: { ...kept.draft, onLeave: 'ask' },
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
  return {
    form,
    choices: useFoundProblemChoosers(form.values, 'realQuantityCheckProblemAdd'),
    isDraft: Boolean(saveLocalTime),
  }
}

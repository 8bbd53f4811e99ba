import { shell } from '@shell'
import { EventUtil } from '@/app/events'
import { choose } from '@/components/choose'
import { answerTo } from '@/components/chooser'
import { type Form, type Outcome, useForm } from '@/components/form'
import { choosePeopleOf, choosePersonOf } from '@/components/recordForm'
import { NativeUtil } from '@/native'
import { useQuery } from '@/router/query'
import { CheckProblemService, type Contractor, type LocalProblem } from '@/services/checkProblems'
import {
  emptyMeasured, keepRecent, measuredChecks, measuredDraft, measuredProblemOf, type MeasuredValues, newMeasured,
} from './measuredProblem'

const { REFRESH_LIST, CHECK_UPLOADED } = EventUtil.ENUMS
const { OFFLINE, CELLULAR } = EventUtil.NETWORK
const PEOPLE = '_change_data_call'
/** The list of units has to be out of sight before the people come, in ms. */
const UNITS_GONE = 500

const isOn = (network: string) => EventUtil.NETWORK.NOW === network

function useChoices(values: MeasuredValues) {
  async function chooseRectifier() {
    const { ContractorsID } = values
    if (!ContractorsID) return shell.toast('请先选择责任单位')
    await choosePersonOf(values, 'Rectification', {
      title: '选择整改人', event: PEOPLE, checkerValue: values.RectificationID, searchStr: [null, { ContractorsID }],
    })
  }

  return {
    chooseRectifier,
    /** The rectifier stays until another one is chosen. */
    async chooseUnit() {
      const unit = await choose<Contractor>('companyPage', { ProID: values.ProID }, '_c_p_c_e')
      if (!unit) return
      Object.assign(values, { ContractorsID: unit.ContractorsID, ContractorsName: unit.ContractorsName })
      setTimeout(() => void chooseRectifier(), UNITS_GONE)
    },
    chooseRetester: () =>
      choosePersonOf(values, 'Retest', { title: '选择复验人', event: PEOPLE, checkerValue: values.RetestID }),
    chooseCopied: () => choosePeopleOf(values, 'Cc', { title: '选择抄送人', event: PEOPLE }),
    showMarks() {
      if (values.IsMark.length) NativeUtil.session('markList', JSON.stringify(values.IsMark))
      NativeUtil.openPage('markerPage', {
        planUrl: values.ProjectPicUrl, path: 'realQuantityCheckProblemAdd', onlyLook: true,
      })
    },
  }
}

/** A problem that a measurement has found, from the plan to the server or to the drafts. */
export function useMeasuredProblem() {
  const { saveLocalTime, path } = useQuery({ saveLocalTime: 'text', path: 'text' })
  let stored: LocalProblem | undefined

  async function start() {
    if (saveLocalTime) {
      const { draft, values } = await measuredDraft(saveLocalTime)
      stored = draft
      return { ...values, saveLocalTime }
    }
    const values = newMeasured()
    if (!values) throw new Error('nothing was measured')
    return values
  }

  const store = (missionStatus: 0 | 200) => (values: MeasuredValues) =>
    CheckProblemService.updateInsert(measuredProblemOf(values, missionStatus))
  const remove = () => CheckProblemService.deleteDraf({ saveLocalTime: form.values.saveLocalTime })

  function done(outcome: Outcome) {
    if (outcome === 'queued') NativeUtil.triggerIn('index', CHECK_UPLOADED)
    if (outcome === 'drafted' || outcome === 'removed') NativeUtil.triggerIn('needHandle', REFRESH_LIST)
    answerTo(path, REFRESH_LIST)
  }

  const form: Form<MeasuredValues> = useForm({
    values: emptyMeasured,
    start,
    startFailure: '参数错误',
    checks: measuredChecks,
    async send(values) {
      keepRecent(values)
      await CheckProblemService.CreateBatchProblem(measuredProblemOf(values, 200))
    },
    async queue(values) {
      keepRecent(values)
      await store(200)(values)
    },
    draft: {
      save: store(0),
      remove,
      undo: () => (stored ? CheckProblemService.updateInsert(stored) : remove()),
      onLeave: 'ask',
      hasWork: (values) => values.saveLocalTime,
    },
    done,
    texts: {
      get sent() { return isOn(CELLULAR) ? '上传成功' : '提交成功' },
      get queued() { return isOn(OFFLINE) ? '当前无网络，已保存为待上传' : '已保存为待上传' },
      removed: '删除成功！',
      unsaved: '问题还没有保存，是否继续退出页面？',
    },
  })
  return { form, choices: useChoices(form.values), isDraft: Boolean(saveLocalTime) }
}

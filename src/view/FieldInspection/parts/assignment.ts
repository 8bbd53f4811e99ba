import { unlessRefused, useForm } from '@/components/form'
import { NativeUtil } from '@/native'
import { useQuery } from '@/router/query'
import { type Assignment, newSaveTime, ProblemRecordService } from '@/services/checkProblems'
import { currentProject } from '@/services/projects'
import { useFollowers } from './followers'
import { useOpenerReload } from './openerReload'
import { useResponsible } from './responsible'

const LAST = 'LAST_ASSIGN_PROBLEM_DATA'

type Choice = Omit<Assignment, 'CheckProblemIDList' | 'saveLocalTime'>

const nobody: Choice = {
  ContractorsID: '', ContractorsName: '', RectificationID: '', RectificationName: '', RectificationOrgID: '',
  RetestID: '', RetestName: '', RetestOrgID: '', CcAccountStr: '', CcAccountNameStr: '',
}

const lastChoices = () => NativeUtil.storage<Record<string, Choice>>(LAST) ?? {}

/** Gives problems to their people; the next ones of a project most likely go to the same. */
export function useAssignment() {
  const { session, pid, oid } = useQuery({ session: 'text', pid: 'text', oid: 'text' })
  const ProID = pid || (currentProject()?.ProID ?? '')
  const OrgID = oid || (currentProject()?.OrgID ?? '')

  const form = useForm<Assignment>({
    values: {
      saveLocalTime: newSaveTime(), CheckProblemIDList: (session && NativeUtil.session<string[]>(session)) || [],
      ...nobody, ...lastChoices()[ProID],
    },
    checks: [
      [({ CheckProblemIDList }) => CheckProblemIDList.length, '未获取到需要指派的问题'],
      [({ RectificationID, RectificationOrgID }) => RectificationID && RectificationOrgID, '请选择责任人', '整改人'],
      [({ RetestID }) => RetestID, '请选择复验人'],
    ],
    send(assignment) {
      const choice = Object.keys(nobody).map((field) => [field, assignment[field as keyof Choice]])
      NativeUtil.storage(LAST, { ...lastChoices(), [ProID]: Object.fromEntries(choice) })
      return ProblemRecordService.AssignCCheckProblem(assignment)
    },
    texts: { failed: unlessRefused('提交失败') },
    ...useOpenerReload(),
  })
  const { values } = form

  function clearUnit() {
    values.ContractorsID = ''
    values.ContractorsName = ''
  }

  return { form, choices: { ...useResponsible(values, ProID), ...useFollowers(values, { ProID, OrgID }), clearUnit } }
}

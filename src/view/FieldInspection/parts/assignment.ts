import { choosePeople, choosePerson } from '@/components/choosePeople'
import { useForm } from '@/components/form'
import { NativeUtil } from '@/native'
import { useQuery } from '@/router/query'
import { type Assignment, newSaveTime, ProblemRecordService } from '@/services/checkProblems'
import { currentProject } from '@/services/projects'
import { joinPeople, splitPeople } from './joinedPeople'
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
      [({ RectificationID, RectificationOrgID }) => RectificationID && RectificationOrgID, '请选择责任人'],
      [({ RetestID }) => RetestID, '请选择复验人'],
    ],
    send(assignment) {
      const choice = Object.keys(nobody).map((field) => [field, assignment[field as keyof Choice]])
      NativeUtil.storage(LAST, { ...lastChoices(), [ProID]: Object.fromEntries(choice) })
      return ProblemRecordService.AssignCCheckProblem(assignment)
    },
    ...useOpenerReload(),
  })
  const { values } = form
  const searchStr = [{ OrgID }, { ProID }] as const

  async function chooseRetester() {
    const person = await choosePerson({ title: '选择复验人', online: true, NoUser: true, searchStr })
    if (!person) return
    values.RetestID = person.id
    values.RetestName = person.username
    values.RetestOrgID = person.OrgID ?? ''
  }

  async function chooseCopied() {
    const chosen = splitPeople(values.CcAccountStr, values.CcAccountNameStr)
    const people = await choosePeople({ title: '选择抄送人', online: true, searchStr, chosen })
    if (people) [values.CcAccountStr, values.CcAccountNameStr] = joinPeople(people)
  }

  function clearUnit() {
    values.ContractorsID = ''
    values.ContractorsName = ''
  }

  return { form, choices: { ...useResponsible(values, ProID), clearUnit, chooseRetester, chooseCopied } }
}

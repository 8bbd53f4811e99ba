import { newSaveLocalTime, textUnlessRefused } from '@/components/form'
import {
  choosePeopleForFields,
  choosePersonForFields,
  chooseResponsibleUnit,
  useOpenerReload,
  useRecordStepForm,
} from '@/components/recordForm'
import { NativeUtil } from '@/native'
import { useQuery } from '@/router/query'
import { type ProblemAssignment, ProblemRecordService } from '@/services/checkProblems'
import { currentProject } from '@/services/projects'

const LAST = 'LAST_ASSIGN_PROBLEM_DATA'

type Choice = Omit<ProblemAssignment, 'CheckProblemIDList' | 'saveLocalTime' | 'seen'>

const nobody: Choice = {
  ContractorsID: '',
  ContractorsName: '',
  RectificationID: '',
  RectificationName: '',
  RectificationOrgID: '',
  RetestID: '',
  RetestName: '',
  RetestOrgID: '',
  CcAccountStr: '',
  CcAccountNameStr: '',
}

const lastChoices = () => NativeUtil.storage<Record<string, Choice>>(LAST) ?? {}

function useAssignmentChoices(values: ProblemAssignment, { ProID, OrgID }: { ProID: string; OrgID: string }) {
  const everybody = { online: true, searchStr: [{ OrgID }, { ProID }] } as const

  const chooseRectifier = () =>
    choosePersonForFields(values, 'Rectification', {
      title: '选择整改人',
      event: '_f_a_s_r_p_c_k_',
      online: true,
      searchStr: [null, { ProID, ContractorsID: values.ContractorsID || null }],
    })

  return {
    chooseRectifier,
    chooseUnit: () => chooseResponsibleUnit(values, { ProID, onLine: true }, '_f_a_s_c_c_k_', chooseRectifier),
    /** `NoUser` leaves out people of contractors, except in a search. */
    chooseRetester: () =>
      choosePersonForFields(values, 'Retest', {
        ...everybody,
        title: '选择复验人',
        event: '_f_a_s_r_p_c_k_2_',
        NoUser: true,
      }),
    chooseCopied: () =>
      choosePeopleForFields(values, 'Cc', { ...everybody, title: '选择抄送人', event: '_f_a_s_c_p_c_k_' }),
  }
}

/** The form that assigns problems to people. Suggests the people who were chosen last in the same project. */
export function useDailyProblemAssignmentForm() {
  const { session, pid, oid } = useQuery({ session: 'text', pid: 'text', oid: 'text' })
  const ProID = pid || (currentProject()?.ProID ?? '')
  const OrgID = oid || (currentProject()?.OrgID ?? '')

  const form = useRecordStepForm<ProblemAssignment>({
    values: {
      saveLocalTime: newSaveLocalTime(),
      CheckProblemIDList: (session && NativeUtil.session<string[]>(session)) || [],
      ...nobody,
      ...lastChoices()[ProID],
    },
    checks: [
      [({ CheckProblemIDList }) => CheckProblemIDList.length, '未获取到需要指派的问题'],
      [
        (values) => values.RectificationOrgID && values.RectificationID && values.RectificationName,
        '请选择责任人',
        'RectificationID',
      ],
      [({ RetestID, RetestName }) => RetestID && RetestName, '请选择复验人', 'RetestID'],
    ],
    send(assignment) {
      const choice = Object.keys(nobody).map((field) => [field, assignment[field as keyof Choice]])
      NativeUtil.storage(LAST, { ...lastChoices(), [ProID]: Object.fromEntries(choice) })
      return ProblemRecordService.AssignCCheckProblem(assignment)
    },
    texts: { failed: textUnlessRefused('提交失败') },
    ...useOpenerReload(),
  })
  return { form, choices: useAssignmentChoices(form.values, { ProID, OrgID }) }
}

import { EventUtil } from '@/app/events'
import { tellOffline } from '@/app/online'
import { signedInUser } from '@/app/permissions'
import { answerTo } from '@/components/chooser'
import { newSaveTime, useForm } from '@/components/form'
import { reloadIfRefused } from '@/components/failure'
import { handedOver } from '@/components/handOver'
import { choosePeopleOf, choosePersonOf, chooseUnitOf } from '@/components/recordForm'
import { NativeUtil } from '@/native'
import { whileWaiting } from '@/native/waiting'
import { useQuery } from '@/router/query'
import { type Assignment, ProblemRecordService } from '@/services/checkProblems'
import { currentProject, LoadProject } from '@/services/projects'

const { REFRESH_LIST } = EventUtil.ENUMS
/** By this all choosers answer. */
const event = '_change_data_call'

interface HandOver {
  ProID: string
  /** Of the problems. */
  idArr: string[]
}

/** Nobody but the user himself, who looks at the problems again. */
function emptyAssignment(): Omit<Assignment, 'CheckProblemIDList'> {
  const user = signedInUser()
  return {
    saveLocalTime: newSaveTime(),
    ContractorsID: '',
    ContractorsName: '',
    RectificationOrgID: '',
    RectificationID: '',
    RectificationName: '',
    RetestOrgID: user?.OrgModel.id ?? '',
    RetestID: user?.ID ?? '',
    RetestName: user?.UserName ?? '',
    CcAccountStr: '',
    CcAccountNameStr: '',
  }
}

/** The people are looked for in the project of the problems, which may not be the current one. */
function useChoices(values: Assignment, given: string | undefined) {
  const project = currentProject()
  const ProID = given || (project?.ProID ?? '')
  let OrgID = project?.OrgID ?? ''
  if (given) {
    void whileWaiting(() => LoadProject(given))
      .then(({ ProjectModel }) => {
        OrgID = ProjectModel?.OrgID || OrgID
      })
      .catch(() => undefined)
  }

  const online = (choose: () => Promise<unknown>) => () => {
    if (!tellOffline()) void choose()
  }
  const everybody = () => ({ event, online: true, searchStr: [{ OrgID }, { ProID }] }) as const

  const chooseRectifier = () =>
    choosePersonOf(values, 'Rectification', {
      ...everybody(),
      title: '选择整改人',
      checkerValue: values.RectificationID,
      ...(values.ContractorsID && { searchStr: [null, { ProID, ContractorsID: values.ContractorsID }] as const }),
    })

  return {
    chooseRectifier: online(chooseRectifier),
    chooseUnit: online(() => chooseUnitOf(values, { ProID, onLine: true }, event, chooseRectifier)),
    /** Nobody of the contractor's side looks at the rectified problem. */
    chooseRetester: online(() =>
      choosePersonOf(values, 'Retest', {
        ...everybody(),
        title: '选择复验人',
        checkerValue: values.RetestID,
        NoUser: true,
      }),
    ),
    chooseCopied: online(() => choosePeopleOf(values, 'Cc', { ...everybody(), title: '选择抄送人' })),
  }
}

/** Gives problems that were ticked in a list to their people. */
export function useAssignment() {
  const { path } = useQuery({ path: 'text' })
  const { ProID, idArr = [] } = handedOver<HandOver>('proIdAndcheckId') ?? {}

  const reload = () => {
    NativeUtil.triggerIn(path, REFRESH_LIST)
  }
  const form = useForm<Assignment>({
    isStep: true,
    values: { CheckProblemIDList: idArr, ...emptyAssignment() },
    checks: [
      [({ CheckProblemIDList }) => CheckProblemIDList.length, '问题项发生错误'],
      [
        (values) => values.RectificationOrgID && values.RectificationID && values.RectificationName,
        '请选择责任人',
        'RectificationID',
      ],
      [({ RetestID, RetestName }) => RetestID && RetestName, '请选择复验人', 'RetestID'],
    ],
    // One problem that somebody else has assigned holds up all of them: the user also reads that it failed.
    send: (values) => ProblemRecordService.AssignCCheckProblem(values).catch(reloadIfRefused(reload)),
    free: true,
    line: '178',
    done() {
      NativeUtil.triggerIn('needHandle', REFRESH_LIST)
      answerTo(path, REFRESH_LIST)
    },
  })
  return { form, choices: useChoices(form.values, ProID) }
}

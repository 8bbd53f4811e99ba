import { EventUtil } from '@/app/events'
import { warnIfOffline } from '@/app/online'
import { signedInUser } from '@/app/permissions'
import { returnResultTo } from '@/components/chooser'
import { newSaveLocalTime, useForm } from '@/components/form'
import { reloadIfRefused } from '@/components/failure'
import { readHandedOverRecord } from '@/components/handOver'
import { choosePeopleForFields, choosePersonForFields, chooseResponsibleUnit } from '@/components/recordForm'
import { NativeUtil } from '@/native'
import { runWithWaitingLayer } from '@/native/waiting'
import { useQuery } from '@/router/query'
import { type ProblemAssignment, ProblemRecordService } from '@/services/checkProblems'
import { currentProject, LoadProject } from '@/services/projects'

const { REFRESH_LIST } = EventUtil.ENUMS
/** The event by which all choosers return their result. */
const event = '_change_data_call'

interface HandOver {
  ProID: string
  /** Ids of the problems. */
  idArr: string[]
}

/** An assignment without people, except for the user himself as the retester. */
function emptyAssignment(): Omit<ProblemAssignment, 'CheckProblemIDList'> {
  const user = signedInUser()
  return {
    saveLocalTime: newSaveLocalTime(),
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

/** Choosers for people. They search in the project of the problems, which may not be the current one. */
function useChoices(values: ProblemAssignment, given: string | undefined) {
  const project = currentProject()
  const ProID = given || (project?.ProID ?? '')
  let OrgID = project?.OrgID ?? ''
  if (given) {
    void runWithWaitingLayer(() => LoadProject(given))
      .then(({ ProjectModel }) => {
        OrgID = ProjectModel?.OrgID || OrgID
      })
      .catch(() => undefined)
  }

  const online = (choose: () => Promise<unknown>) => () => {
    if (!warnIfOffline()) void choose()
  }
  const everybody = () => ({ event, online: true, searchStr: [{ OrgID }, { ProID }] }) as const

  const chooseRectifier = () =>
    choosePersonForFields(values, 'Rectification', {
      ...everybody(),
      title: '选择整改人',
      checkerValue: values.RectificationID,
      ...(values.ContractorsID && { searchStr: [null, { ProID, ContractorsID: values.ContractorsID }] as const }),
    })

  return {
    chooseRectifier: online(chooseRectifier),
    chooseUnit: online(() => chooseResponsibleUnit(values, { ProID, onLine: true }, event, chooseRectifier)),
    /** `NoUser` leaves out people of contractors, except in a search. */
    chooseRetester: online(() =>
      choosePersonForFields(values, 'Retest', {
        ...everybody(),
        title: '选择复验人',
        checkerValue: values.RetestID,
        NoUser: true,
      }),
    ),
    chooseCopied: online(() => choosePeopleForFields(values, 'Cc', { ...everybody(), title: '选择抄送人' })),
  }
}

/** The form that assigns problems ticked in a list to a rectifier and a retester. */
export function useSpecialProblemAssignmentForm() {
  const { path } = useQuery({ path: 'text' })
  const { ProID, idArr = [] } = readHandedOverRecord<HandOver>('proIdAndcheckId') ?? {}

  const reload = () => {
    NativeUtil.triggerIn(path, REFRESH_LIST)
  }
  const form = useForm<ProblemAssignment>({
    renewsKeyAfterRefusal: true,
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
    // The server refuses all problems if another user has assigned one of them. Reloads the list then.
    send: (values) => ProblemRecordService.AssignCCheckProblem(values).catch(reloadIfRefused(reload)),
    leavesWithoutAsking: true,
    logLabel: '178',
    done() {
      NativeUtil.triggerIn('needHandle', REFRESH_LIST)
      returnResultTo(path, REFRESH_LIST)
    },
  })
  return { form, choices: useChoices(form.values, ProID) }
}

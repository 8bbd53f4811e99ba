import { randomUUID } from 'node:crypto'
import { UNFINISHED_PROBLEM_STATUSES } from '../../src/services/checkProblems/actions'
import { HOUSE_PROBLEM_STATUS, HOUSE_PROBLEM_STEP } from '../../src/services/houseProblems/actions'
import { throwRefusal, type SignedCall, timeWithSlashes, State } from '../action'
import { requireProject } from '../company/access'
import { contractors, OrgType, participants, rooms, NO_ID } from '../company/records'
import { sitePhotoAddress } from '../drawings/photos'
import { endOfDay } from '../samples/parts/sites'
import { DAY } from '../times'
import { assignHouseProblemTask, type StoredHouseProblem, houseProblems, houseProblemTrackings } from './houseProblems'

const { OPEN, RECTIFIED, UNASSIGNED, CLOSED, RETURNED, DONE } = HOUSE_PROBLEM_STATUS

/** The author of steps that customer service takes: it has no accounts on this server. */
export const customerServiceAgent = { CreaterName: '林晓', CompanyLevelOrgName: '客户服务中心', AccountHeadImg: '' }

function needService({ asker }: SignedCall) {
  if (asker.organisation.OrgType !== OrgType.owner) throwRefusal('只有开发商的客服可以使用', State.forbidden)
}

const note = (
  { store }: SignedCall,
  CheckProblemID: string,
  HomeProblemTrackingType: number,
  Content: string,
  Pics = '',
) =>
  store.table(houseProblemTrackings).put({
    HomeProblemTrackingID: randomUUID(),
    CheckProblemID,
    HomeProblemTrackingType,
    Content,
    Pics,
    CreateTime: timeWithSlashes(),
    ...customerServiceAgent,
  })

/** The rooms, possible rectifiers and problems of a project, for the page of customer service. */
export function readCustomerServicePageData(call: SignedCall, ProID: string) {
  needService(call)
  requireProject(call, ProID)
  const { store } = call
  const trades: readonly OrgType[] = [OrgType.mainContractor, OrgType.subcontractor]
  return {
    rooms: store
      .table(rooms)
      .where({ ProjectID: ProID })
      .map(({ RoomID, BuildingName, RoomName }) => ({ RoomID, name: `${BuildingName} ${RoomName}` })),
    people: store
      .table(participants)
      .where({ ProID })
      .filter((person) => trades.includes(person.OrgType))
      .map(({ AccountID, OrgName, ParticipantsName }) => ({ AccountID, name: `${OrgName} ${ParticipantsName}` })),
    problems: store
      .table(houseProblems)
      .where({ ProID })
      .map((problem) => ({
        id: problem.HomeCheckProblemID,
        Status: problem.Status,
        text: problem.ProblemDescription,
        place: [problem.BuildingName, problem.RoomName].filter(Boolean).join(' '),
        person: problem.RectificationName,
      }))
      .reverse(),
  }
}

export interface HouseFindings {
  RoomID: string
  CheckProblemType: number
  /** One description for each new problem. */
  texts: string[]
}

/** Registers problems that customer service has found in a home. They still have to be assigned. */
export function registerHouseProblems(call: SignedCall, { RoomID, CheckProblemType, texts }: HouseFindings): string[] {
  needService(call)
  const { store } = call
  const room = store.table(rooms).get(RoomID) ?? throwRefusal('请选择房间')
  const { BuildingID, BuildingName, BuildingUnitID, UnitName, FloorName, RoomName, HouseTypePic } = room
  return texts.map(String).map((text, index) => {
    const Pics = sitePhotoAddress(index % 2 ? 'leak' : 'crack', index)
    const { HomeCheckProblemID } = store.table(houseProblems).put({
      HomeCheckProblemID: randomUUID(),
      ProID: room.ProjectID,
      Status: UNASSIGNED,
      CheckProblemType,
      CheckItemName: '房屋质量',
      ProblemDescription: text,
      ProblemLevel: '一般',
      BuildingID,
      BuildingName,
      BuildingUnitName: BuildingUnitID === NO_ID ? null : UnitName,
      FloorName,
      RoomName,
      CreateTime: timeWithSlashes(),
      Pics,
      ProjectPicUrl: HouseTypePic,
      ProjectPicTagJson: JSON.stringify([{ left: 30 + 5 * index, top: 40 }]),
    })
    note(call, HomeCheckProblemID, HOUSE_PROBLEM_STEP.CREATE, text, Pics)
    return HomeCheckProblemID
  })
}

function needProblem(call: SignedCall, id: string, ...from: readonly number[]): StoredHouseProblem {
  needService(call)
  const problem = call.store.table(houseProblems).get(id) ?? throwRefusal('该问题已被删除')
  if (!from.includes(problem.Status)) throwRefusal(`“${problem.ProblemDescription}”的状态已改变`, State.alreadyHandled)
  return problem
}

/** Assigns problems to a person, even if another firm has them already. Throws if one is rectified or closed. */
export function assignHouseProblems(call: SignedCall, ids: string[], AccountID: string): void {
  const { store } = call
  for (const id of ids) {
    const before = needProblem(call, id, UNASSIGNED, RETURNED, OPEN)
    const person =
      store.table(participants).where({ AccountID, ProID: before.ProID })[0] ?? throwRefusal('请选择整改人')
    const firm = store.table(contractors).get(person.ContractorsID)
    const { formerOrgs = [], RectificationOrgID } = before
    const taken = RectificationOrgID && RectificationOrgID !== person.OrgID ? [RectificationOrgID] : []
    note(call, id, HOUSE_PROBLEM_STEP.ASSIGN, `整改人${person.ParticipantsName}`)
    assignHouseProblemTask(
      store,
      store.table(houseProblems).update(id, {
        Status: OPEN,
        RectificationID: AccountID,
        RectificationOrgID: person.OrgID,
        RectificationName: person.ParticipantsName,
        ContractorsID: person.ContractorsID,
        ContractorsName: firm?.ContractorsName ?? person.OrgName,
        RetestName: customerServiceAgent.CreaterName,
        RectificationDate: endOfDay(Date.now() + 7 * DAY),
        formerOrgs: [...new Set([...formerOrgs, ...taken])].filter((org) => org !== person.OrgID),
      }),
    )
  }
}

const verdicts = {
  Agree: { from: [RECTIFIED], to: DONE, kind: HOUSE_PROBLEM_STEP.AGREE, text: '业主已确认' },
  Refuse: { from: [RECTIFIED], to: OPEN, kind: HOUSE_PROBLEM_STEP.DISAGREE, text: '业主不认可，请重新整改' },
  Close: { from: UNFINISHED_PROBLEM_STATUSES, to: CLOSED, kind: HOUSE_PROBLEM_STEP.CLOSE, text: '业主撤回' },
}

export function decideHouseProblems(call: SignedCall, verdict: keyof typeof verdicts, ids: string[]): void {
  const { from, to, kind, text } = verdicts[verdict]
  for (const id of ids) {
    needProblem(call, id, ...from)
    note(call, id, kind, text)
    assignHouseProblemTask(
      call.store,
      call.store.table(houseProblems).update(id, { Status: to }),
      undefined,
      `客服：${text}`,
    )
  }
}

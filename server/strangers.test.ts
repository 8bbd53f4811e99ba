import { randomUUID } from 'node:crypto'
import { beforeAll, expect, it } from 'vitest'
import type { Call } from './action'
import { State } from './envelope'
import { accounts, buildings, memberships, projects, rooms } from './company/records'
import { startSignIn } from './company/signIns'
import { findAction } from './http/controllers'
import { performAction } from './http/perform'
import { FileStore } from './objectStorage/files'
import { fillSamples } from './samples/fill'
import { Store } from './store/store'
import { checkBatches, checkProblems } from './work/checkProblems'
import { inspectionBatches } from './work/specialInspection'
import { incContracts } from './work/contracts'
import { foundationPits } from './work/foundationPits'
import { materialSealings } from './work/materialSealings'
import { mechanicalEquipment } from './work/constructionEquipment'
import { scheduleItems } from './work/progressPlans'
import { stationRecords } from './work/stationManagement/watches'
import { piles } from './work/piles'
import { approvalFlows } from './work/workflow/flows'

const store = new Store()
let token: string
let ProID: string

/** Sends a request as a user of another group. */
async function askAsStranger(action: string, PostContent: unknown) {
  const body = Buffer.from(JSON.stringify({ Token: token, PostContent, saveLocalTime: randomUUID() }))
  const incoming = { query: new URLSearchParams(), headers: {}, body, store, files: new FileStore(), tokenLifetime: 1 }
  return performAction((await findAction(`/MORV.Api.Admin/${action}`)) ?? null, incoming satisfies Partial<Call>)
}

beforeAll(async () => {
  await fillSamples(store)
  const [account] = store.table(accounts).where({ Mobile: '13800000008' })
  const place = store
    .table(memberships)
    .where({ AccountID: account!.ID })
    .find(({ TopOrgID }) => store.table(projects).where({ ProName: '北辰雅苑' })[0]!.TopOrgID === TopOrgID)
  token = store.change(() => startSignIn(store, place!, '', 60_000)).token
  ProID = store.table(projects).where({ ProName: '滨江澜庭' })[0]!.ProID
})

const problem = () => store.table(checkProblems).where({ ProID, Status: 1 })[0]!
const step = () => ({ ProblemTrackingModel: { CheckProblemID: problem().CheckProblemID, Content: '……' } })
const contract = () => store.table(incContracts).where({ ProID })[0]!.IncContractID
const node = () => store.table(scheduleItems).where({ ProID, AuditStatus: 1 })[0]!
const watch = () => store.table(stationRecords).where({ ProjectID: ProID })[0]!
const ofProject = () => ({ ProjectID: ProID, ProID, ProjectGuidList: [ProID], ProjectIDList: [ProID] })

it.each<[action: string, content: () => unknown]>([
  ['CheckProblem/GetSingle', () => problem().CheckProblemID],
  ['CheckProblem/GetAppAuthPage', ofProject],
  ['CheckProblem/BatchCreate', () => [{ CheckProblemModel: { ProID, ProblemDescription: '……' } }]],
  ...['Communication', 'PendingRetest', 'Invalid', 'CloseProblem', 'SalesItems'].map(
    (name) => [`CheckProblem/${name}`, step] as [string, () => unknown],
  ),
  ['CheckBatch/Create', ofProject],
  ['CheckBatch/Close', () => store.table(checkBatches).where({ ProID })[0]!.CheckBatchID],
  ['InspectionBatch/GetSingle', () => store.table(inspectionBatches).where({ ProID })[0]!.InspectionBatchID],
  ['InspectionBatch/Close', () => store.table(inspectionBatches).where({ ProID })[0]!.InspectionBatchID],
  ['InspectionBatch/GetPage', ofProject],
  ['Building/List', ofProject],
  ['Building/Get', () => store.table(buildings).where({ ProjectID: ProID })[0]!.BuildingID],
  ['Building/GetBuildingDetailList', () => ProID],
  ['Room/Get', () => store.table(rooms).where({ ProjectID: ProID })[0]!.RoomID],
  ['Contractor/List', ofProject],
  ['PrimaryContractRange/List', ofProject],
  ['MaterialSealing/GetPage', ofProject],
  ['ReportPoint/List', ofProject],
  ['ReportPoint/List2', ofProject],
  ['ReportPointSchedule/GetPage', ofProject],
  [
    'MaterialSealing/GetMaterialSealingModel',
    () => store.table(materialSealings).where({ ProjectID: ProID })[0]!.MaterialSealingID,
  ],
  ['AppSynchronize/SynchronizeParticipantsList', ofProject],
  ['AppSynchronize/SynchronizeMeasureList', ofProject],
  ['Measure/BatchSave', () => [{ MeasureModel: { ProID } }]],
  ['CommonIncContract/GetPageByOrgTypeCostSynergy', ofProject],
  ['PilingApply/GetOutputPaymentPilingApplyPage', () => ({ IncContractID: contract() })],
  ['PilingApply/GetPageAuthority', ofProject],
  ['PilingApply/GetPilingApplyCurrentResponse', () => ({ IncContractID: contract(), PilingAcceptanceStatus: 2 })],
  ['PilingAcceptanceImg/List', () => ({ PilingAcceptanceID: store.table(piles).all()[0]!.PilingAcceptanceID })],
  ['EngineeringContact/GetOutputPaymentEngineeringContactPage', () => ({ IncContractID: contract() })],
  ['PilingAcceptance/GetPilingAcceptanceResponseModel', () => store.table(piles).all()[0]!.PilingAcceptanceID],
  ['ProjectPic/GetPageByOrgType', ofProject],
  ['Engineering/FoundationPit/GetSingle', () => store.table(foundationPits).where({ ProID })[0]!.FoundationPitID],
  ['WorkFlow/GetCommonInfos', () => store.table(approvalFlows).all()[0]!.BusinessTableID],
  ['Account/GetAccountPhone', () => store.table(accounts).where({ Mobile: '13800000001' })[0]!.ID],
  ['CheckProblem/GetCheckProblemReportStatistics', ofProject],
  ['CheckProblem/GetList', () => ({ CheckBatchID: watch().SupervisorLogID })],
  ['Engineering/SupervisorLog/Get', () => watch().SupervisorLogID],
  ['Engineering/SupervisorLog/GetPage', ofProject],
  ['Engineering/SupervisorLog/Create', () => ({ SupervisorLog: ofProject() })],
  ['Engineering/SupervisorLog/Update', () => ({ SupervisorLog: { SupervisorLogID: watch().SupervisorLogID } })],
  ['Schedule/GetBuildingPlan', ofProject],
  ['Schedule/GetScheduleItemList', () => ({ ScheduleID: node().ScheduleID })],
  ['Schedule/GetSingleScheduleItemDetails', () => node().ScheduleItemID],
  ['Schedule/Approved', () => ({ ScheduleItemID: node().ScheduleItemID, Content: '……' })],
  ['Engineering/MechanicalEquipment/GetAuthorityGetPage', ofProject],
  [
    'Engineering/MechanicalEquipment/GetDetails',
    () => store.table(mechanicalEquipment).where({ ProjectID: ProID })[0]!.MEID,
  ],
  ['Statistics/GetStaffWorkloadCount', () => ({ ProID, OrgType: [3] })],
])('%s gives a user of another group no data, and changes no problem for him', async (action, content) => {
  const before = store.table(checkProblems).all()
  const { State: state, Msg, PostContent } = await askAsStranger(action, content())
  const text = JSON.stringify(PostContent)
  if (state === State.success) expect([Msg, text]).toEqual(['', expect.not.stringMatching(/[\da-f]{8}-[\da-f]{4}/)])
  else
    expect([state, Msg]).toEqual([
      expect.toBeOneOf([State.refused, State.forbidden, State.alreadyHandled]),
      expect.stringMatching(/./),
    ])
  expect(store.table(checkProblems).all()).toEqual(before)
})

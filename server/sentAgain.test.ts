import { expect, it } from 'vitest'
import { CONTRACTOR, OWNER, SampleCompany, SUPERVISOR } from '../tests/support/sampleCompany'
import { buildings, contractors } from './company/records'
import { materialTypes } from './dictionaries/materialTypes'
import { inspectionTemplates, processItems } from './dictionaries/records'
import { stationTypes } from './dictionaries/stationTypes'
import { tableDefinitions } from './store/table'
import { timeWithSlashes } from './times'
import { checkProblems } from './work/checkProblems'
import { incContracts } from './work/contracts'
import { designBatches } from './work/designInspections'
import { disinfectionAreas } from './work/disinfections'
import { foundationPits } from './work/foundationPits'
import { houseProblems } from './work/houseProblems'
import { reportPoints } from './work/imageProgress'
import { pileDrawings } from './work/piles'
import { scheduleItems } from './work/progressPlans'
import { learnPlans } from './work/school/courses'
import { healthChecks, siteWorkers } from './work/siteWorkers'
import { findApprovalFlow } from './work/workflow/flows'

const [ENGINEER, MANAGER, FOREMAN] = ['13800000006', '13800000005', '13800000004']
const company = await SampleCompany.create()
const {
  store,
  accountOf,
  project: { ProID },
} = company

let keys = 0

function send<Content = unknown>(who: string, address: string, content: unknown, key?: string) {
  const [, controller = '', action = ''] = /^(.+)\/(\w+)$/.exec(address)!
  const whole = controller.startsWith('MORV') ? controller : `MORV.Api.Admin/${controller}`
  return company.senderAt(whole)<Content>(who, action, content, key)
}

/** Builds the content of a request around a text, which its author may correct later. */
type Form = (words: string) => unknown
type Step = [who: string, address: string, content: unknown]

interface Kind {
  who: string
  /** Path of the action, e.g. "CheckProblem/BatchCreate". */
  at: string
  /** Creates the records that the request needs, and returns its form. */
  open: () => Form | Promise<Form>
  /** A later step of another user, after which a correction comes too late; absent if there is no such step. */
  next?: (answer: never) => Step
}

const photos = [{ FileUrl: 'a.jpg' }]
const [building] = store.table(buildings).where({ ProjectID: ProID })
const { BuildingID } = building!
const [contract] = store.table(incContracts).where({ ProID })
const idOf = async (...step: Step) => (await send<string>(...step)).PostContent

const people = {
  RectificationID: accountOf(CONTRACTOR),
  RectificationName: '高建军',
  RetestID: accountOf(SUPERVISOR),
  RetestName: '陈立群',
}
const problem: Form = (words) => [
  { CheckProblemModel: { ProID, ProblemType: 1, ProblemDescription: words, ...people }, ImgFileList: photos },
]
const problemStep =
  (CheckProblemID: string): Form =>
  (words) => ({ ProblemTrackingModel: { CheckProblemID, Content: words }, ProblemTrackingImgList: photos })
const aProblem = async () =>
  (await send<string[]>(ENGINEER, 'CheckProblem/BatchCreate', problem('裂缝'))).PostContent[0]!

const designProblem: Form = (words) => ({
  CheckProblemModel: {
    DesignInspectionBatchID: store.table(designBatches).where({ ParentProjectID: ProID })[0]!.DesignInspectionBatchID,
    ProblemDescription: words,
    PrincipalID: accountOf(CONTRACTOR),
    PrincipalName: '高建军',
    RetestID: accountOf(ENGINEER),
    RetestName: '林远',
  },
  BaseInfoModel: { ProblemImagesList: photos },
})
const releases = (id: string): Step => [
  MANAGER,
  'DesignInspectionCheckProblem/BatchUpdateProblemToRectifiedProblem',
  [id],
]
const designStep =
  (id: string, ProblemTrackingType: number): Form =>
  (words) => [
    {
      ProblemTracking: { DesignInspectionCheckProblemID: id, ProblemTrackingType, Content: words },
      ProblemImagesList: photos,
    },
  ]
const aDesignProblem = () => idOf(OWNER, 'DesignInspectionCheckProblem/Create', designProblem('电箱'))

const material: Form = (words) => ({
  MaterialAcceptance: {
    ProjectID: ProID,
    MaterialTypeID: store.table(materialTypes).where({ MaterialTypeName: '商品混凝土' })[0]!.MaterialTypeID,
    ContractorsID: store
      .table(contractors)
      .where({ ProID })
      .find(({ ContractorsName }) => ContractorsName.startsWith('砺石'))!.ContractorsID,
    RecipientID: accountOf(CONTRACTOR),
    SupervisorID: accountOf(SUPERVISOR),
    ConstructionID: accountOf(OWNER),
    PlanDate: '2026-05-01',
    SupplyCategoryType: 2,
    UsePart: words,
  },
  MaterialAcceptanceItemList: [{ MaterialName: '混凝土', BrandName: '固岩', EntryNumber: '36' }],
})
const materialStep =
  (MaterialAcceptanceID: string): Form =>
  (words) => ({
    MaterialAcceptanceTracking: { MaterialAcceptanceID, Content: words },
    MaterialImagesList: photos,
    MaterialAcceptanceItemList: [],
  })
const aMaterial = () => idOf(CONTRACTOR, 'MaterialAcceptance/Create', material('屋面'))

const edited =
  (MaterialAcceptanceID: string): Form =>
  (words) => {
    const { MaterialAcceptance, ...lines } = material(words) as { MaterialAcceptance: object }
    return { MaterialAcceptance: { ...MaterialAcceptance, MaterialAcceptanceID }, ...lines }
  }

let floor = 0
const acceptance = (): Form => {
  const FloorID = `floor ${++floor}`
  return (words) => ({
    ProcessAcceptanceModel: {
      ProID,
      ProcessAcceptanceItemID: store.table(processItems).all().at(-1)!.ProcessAcceptanceItemID,
      PositionStr: words,
      AcceptanceAccountStr: accountOf(SUPERVISOR),
    },
    ProcessAcceptanceSiteList: [{ BuildingID, FloorID }],
  })
}
const verdict =
  (ID: string): Form =>
  (words) => ({
    ID,
    IsPass: false,
    ProcessAcceptancePointList: [
      { ProcessAcceptancePointModel: { Directions: words }, ProcessAcceptancePointImgList: [] },
    ],
  })

const station: Form = (words) => ({
  SupervisorLog: {
    SupervisorTypeID: store.table(stationTypes).all()[0]!.SupervisorTypeID,
    ProjectID: ProID,
    BuildingID,
    StartTime: '2026-03-01 08:00',
    IsCompleted: 1,
    CompleteTime: '2026-03-01 12:00',
    Remark: words,
  },
})

/** A node of a progress plan that waits for the contractor's report. */
const { ScheduleItemID: node } = store.table(scheduleItems).where({ ProID, BuildingName: '1#楼', AuditStatus: 8 })[0]!
const progress =
  (ScheduleItemID: string): Form =>
  (words) => ({
    ScheduleItemRecordingModel: { ScheduleItemID, Content: words, RecordingType: 2, ReviewerID: accountOf(SUPERVISOR) },
    ScheduleItemRecordingImgList: [],
  })

/** The approval route of a document: contractor, supervisor, owner. */
const WorkFlowModel = {
  WorkFlowNodeList: [CONTRACTOR, SUPERVISOR, OWNER].map((who) => ({ AccountID: accountOf(who) })),
  RtAccountList: [],
  ImageList: [],
  FileItemList: [],
}
const { IncContractID, ContractName } = contract!
const ofContract = { ProID, IncContractID, ContractName, Status: 2 }
const notice: Form = (words) => ({
  EngineeringContactModel: { ChangeName: words, ChangeType: 1, ...ofContract },
  TaxDetailList: [],
  WorkFlowModel,
})
const decision =
  (id: string): Form =>
  (words) => ({ FlowID: findApprovalFlow(store, id)!.FlowID, Status: '2', Desciption: words })
const approves =
  (who: string) =>
  (id: string): Step => [who, 'WorkFlow/UpdateWorkFlow', decision(id)('同意')]

const home = () =>
  store.table(houseProblems).where({ ProID, ProblemDescription: '主卧窗台渗水' })[0]!.HomeCheckProblemID

interface TakenStep {
  ProblemTrackingModel: { CheckProblemID: string }
}

/** Id of the record that `open` has created, for the kinds whose `next` needs it. */
let last = ''

const kinds: Record<string, Kind> = {
  problem: {
    who: ENGINEER,
    at: 'CheckProblem/BatchCreate',
    open: () => problem,
    next: ([id]: string[]) => [CONTRACTOR, 'CheckProblem/PendingRetest', problemStep(id!)('已修')],
  },
  'reply to a problem': {
    who: CONTRACTOR,
    at: 'CheckProblem/PendingRetest',
    open: async () => problemStep(await aProblem()),
    next: ({ ProblemTrackingModel: { CheckProblemID: id } }: TakenStep) => [
      SUPERVISOR,
      'CheckProblem/NoSalesItems',
      problemStep(id)('仍有裂缝'),
    ],
  },
  'message about a problem': {
    who: CONTRACTOR,
    at: 'CheckProblem/Communication',
    open: async () => problemStep(await aProblem()),
  },
  'check batch': {
    who: OWNER,
    at: 'CheckBatch/Create',
    open: () => (words) => ({ ProID, CheckBatchName: words, PrincipalID: accountOf(OWNER) }),
  },
  'transferred problem': {
    who: ENGINEER,
    at: 'CheckProblem/TransferCheckProblem',
    async open() {
      const CheckProblemID = await aProblem()
      return (words) => ({
        CheckProblemID,
        ...people,
        RectificationID: accountOf(FOREMAN),
        RectificationOrgID: 'firm',
        RectificationName: '田小满',
        Content: words,
      })
    },
    next: ({ ProblemTrackingModel: { CheckProblemID: id } }: TakenStep) => [
      FOREMAN,
      'CheckProblem/PendingRetest',
      problemStep(id)('已修'),
    ],
  },
  'assigned problem': {
    who: ENGINEER,
    at: 'CheckProblem/AssignCCheckProblem',
    async open() {
      const [wish] = problem('裂缝') as { CheckProblemModel: object }[]
      const unassigned = [{ ...wish, CheckProblemModel: { ...wish!.CheckProblemModel, IsDirect: false } }]
      const ids = (await send<string[]>(ENGINEER, 'CheckProblem/BatchCreate', unassigned)).PostContent
      return (RectificationName) => ({
        ...people,
        CheckProblemIDList: ids,
        RectificationOrgID: 'firm',
        RectificationName,
      })
    },
    next: ([
      {
        ProblemTrackingModel: { CheckProblemID: id },
      },
    ]: [TakenStep]) => [CONTRACTOR, 'CheckProblem/PendingRetest', problemStep(id)('已修')],
  },
  'design problem': {
    who: OWNER,
    at: 'DesignInspectionCheckProblem/Create',
    open: () => designProblem,
    next: releases,
  },
  'edit of a design problem': {
    who: MANAGER,
    at: 'DesignInspectionCheckProblem/UpdateProblem',
    async open() {
      const DesignInspectionCheckProblemID = (last = await aDesignProblem())
      return (words) => {
        const { CheckProblemModel, BaseInfoModel } = designProblem(words) as {
          CheckProblemModel: object
          BaseInfoModel: object
        }
        return { CheckProblemModel: { ...CheckProblemModel, DesignInspectionCheckProblemID }, BaseInfoModel }
      }
    },
    next: () => releases(last),
  },
  'transferred design problem': {
    who: CONTRACTOR,
    at: 'DesignInspectionCheckProblem/ReAssignPrincipaler',
    async open() {
      const DesignInspectionCheckProblemID = (last = await aDesignProblem())
      await send(...releases(last))
      return (PrincipalName) => ({
        DesignInspectionCheckProblemID,
        PrincipalID: accountOf(FOREMAN),
        PrincipalName,
        PrincipalOrgID: 'firm',
      })
    },
    next: () => [FOREMAN, 'DesignInspectionCheckProblem/BatchCreateTrack', designStep(last, 3)('已移位')],
  },
  'reply to a design problem': {
    who: CONTRACTOR,
    at: 'DesignInspectionCheckProblem/BatchCreateTrack',
    async open() {
      last = await aDesignProblem()
      await send(...releases(last))
      return designStep(last, 3)
    },
    next: () => [ENGINEER, 'DesignInspectionCheckProblem/BatchCreateTrack', designStep(last, 5)('未移位')],
  },
  'reply about a home': {
    who: CONTRACTOR,
    at: 'HomeCheckProblem/PendingRetest',
    open: () => (words) => ({
      HomeProblemTrackingModel: { CheckProblemID: home(), Content: words },
      HomeProblemTrackingImgList: photos,
    }),
    next: () => [OWNER, 'CustomerService/Refuse', { ids: [home()] }],
  },
  'material application': {
    who: CONTRACTOR,
    at: 'MaterialAcceptance/Create',
    open: () => material,
    next: (id: string) => [OWNER, 'MaterialAcceptance/Cancel', materialStep(id)('不需要')],
  },
  'edit of a material application': {
    who: CONTRACTOR,
    at: 'MaterialAcceptance/Update',
    async open() {
      last = await aMaterial()
      return edited(last)
    },
    next: () => [OWNER, 'MaterialAcceptance/Update', edited(last)('地下室')],
  },
  'arrival of material': {
    who: CONTRACTOR,
    at: 'MaterialAcceptance/ArrivalConfirm',
    async open() {
      last = await aMaterial()
      return materialStep(last)
    },
    next: () => [SUPERVISOR, 'MaterialAcceptance/ReInspection', materialStep(last)('缺合格证')],
  },
  'sealed sample': {
    who: CONTRACTOR,
    at: 'MaterialSealing/Create',
    open: () => (words) => ({
      MaterialSealing: {
        ProjectID: ProID,
        MaterialTypeID: store.table(materialTypes).all()[0]!.MaterialTypeID,
        MaterialName: words,
        BrandName: '陶岭',
        PlaceOrigin: '佛山',
        UsePart: '阳台',
        FromOrg: '砺石建设',
        MaterialSealTime: '2026-03-01',
        MaterialModel: 'T1',
        Spec: '300 mm',
      },
      MaterialSealingImagesList: photos,
    }),
  },
  'process acceptance': {
    who: CONTRACTOR,
    at: 'ProcessAcceptance/Create',
    open: acceptance,
    next: (id: string) => [SUPERVISOR, 'ProcessAcceptance/ProcessAccepting', verdict(id)('阴角')],
  },
  'verdict on an acceptance': {
    who: SUPERVISOR,
    at: 'ProcessAcceptance/ProcessAccepting',
    async open() {
      last = await idOf(CONTRACTOR, 'ProcessAcceptance/Create', acceptance()('1#楼'))
      return verdict(last)
    },
    next: () => [CONTRACTOR, 'ProcessAcceptance/Update', { ID: last }],
  },
  'renewed acceptance': {
    who: CONTRACTOR,
    at: 'ProcessAcceptance/Update',
    async open() {
      last = await idOf(CONTRACTOR, 'ProcessAcceptance/Create', acceptance()('2#楼'))
      await send(SUPERVISOR, 'ProcessAcceptance/ProcessAccepting', verdict(last)('阴角'))
      return (words) => ({ ...(verdict(last)(words) as object), IsPass: null })
    },
    next: () => [SUPERVISOR, 'ProcessAcceptance/ProcessAccepting', verdict(last)('仍有阴角')],
  },
  measurement: {
    who: CONTRACTOR,
    at: 'Measure/Save',
    open: () => (words) => ({
      MeasureModel: { ProID, BuildingID, FloorID: 'floor', MeasureItemID: 'item', Description: words },
      MeasureDetailList: [],
    }),
  },
  'special inspection': {
    who: OWNER,
    at: 'InspectionBatch/Create',
    open: () => (words) => ({
      ProID,
      InspectionBatchName: words,
      InspectionTemplateID: store.table(inspectionTemplates).all()[0]!.InspectionTemplateID,
      PrincipalID: accountOf(OWNER),
      PrincipalName: '周敏',
      CheckType: 3,
      PersonLiableID: '',
      PersonLiableName: '',
    }),
  },
  'side station': {
    who: SUPERVISOR,
    at: 'Engineering/SupervisorLog/Create',
    open: () => station,
  },
  'change of a side station': {
    who: SUPERVISOR,
    at: 'Engineering/SupervisorLog/Update',
    async open() {
      const SupervisorLogID = await idOf(SUPERVISOR, 'Engineering/SupervisorLog/Create', station('旁站'))
      return (words) => {
        const { SupervisorLog } = station(words) as { SupervisorLog: object }
        return { SupervisorLog: { ...SupervisorLog, SupervisorLogID } }
      }
    },
  },
  'progress report': {
    who: CONTRACTOR,
    at: 'Schedule/ProgressReport',
    open: () => progress(node),
    next: () => [SUPERVISOR, 'Schedule/Reject', { ScheduleItemID: node, Content: '未完成' }],
  },
  'review of a progress report': {
    who: SUPERVISOR,
    at: 'Schedule/Reject',
    async open() {
      await send(CONTRACTOR, 'Schedule/ProgressReport', progress(node)('已完成'))
      return (Content) => ({ ScheduleItemID: node, Content })
    },
    next: () => [CONTRACTOR, 'Schedule/ProgressReport', progress(node)('已补齐')],
  },
  'image of the progress': {
    who: OWNER,
    at: 'ReportPointSchedule/Create',
    open: () => {
      const { ContractRangeID, ReportPointID } = store.table(reportPoints).where({ ProjectID: ProID })[0]!
      return (words) => [
        {
          ContractRangeID,
          ReportPointID,
          Status: 2,
          Remark: words,
          AcccountList: [{ ID: accountOf(SUPERVISOR) }],
          ImgList: ['a.jpg'],
        },
      ]
    },
  },
  pile: {
    who: CONTRACTOR,
    at: 'PilingAcceptance/Create',
    open: () => (words) => ({
      PilingAcceptanceModel: {
        ProjectPicID: store.table(pileDrawings).where({ ProID })[0]!.ProjectPicID,
        PilingNo: words,
        PilingTypeID: '3',
        PilingTypeName: '搅拌桩',
        PilingRadiusID: 'r',
        PilingRadiusName: 'Φ500',
        PileMachineNo: 'ZJ-01',
        ApplyTime: timeWithSlashes(),
        ProjectPicTagJson: '{"left":26,"top":5}',
      },
      PilingAcceptanceImgList: [{ PicUrl: 'a.jpg' }],
    }),
  },
  'review of a pit': {
    who: OWNER,
    at: 'Engineering/FoundationPit/NotPassed',
    open: () => {
      const { FoundationPitID } = store.table(foundationPits).where({ ProID, Status: 1 })[0]!
      return (words) => ({ FoundationPitID, Opinion: words })
    },
  },
  'site worker': {
    who: CONTRACTOR,
    at: 'Antiepidemic/PersonnelRecord/Create',
    open: () => (words) => ({
      ProjectID: ProID,
      PersonnelRecordModel: { Name: words, Mobile: '13700001234', IDCard: '420101198001011234' },
      DetectionInformationModel: {},
    }),
    next() {
      const { PRID, Name, IDCard } = store.table(siteWorkers).where({ ProjectID: ProID }).at(-1)!
      return [
        OWNER,
        'Antiepidemic/PersonnelRecord/Update',
        { PRID, PersonnelRecordModel: { Name, IDCard, Mobile: '13700005678' } },
      ]
    },
  },
  'health check': {
    who: OWNER,
    at: 'Antiepidemic/DetectionInformation/Create',
    open: () => {
      const { PRID } = store.table(siteWorkers).where({ ProjectID: ProID }).at(-1)!
      return (words) => ({ PRID, Temperature: 36.5, IsDiscomfort: false, Remark: words })
    },
    next: () => [
      CONTRACTOR,
      'Antiepidemic/DetectionInformation/Update',
      { ...store.table(healthChecks).all().at(-1)!, Temperature: 37.1 },
    ],
  },
  disinfection: {
    who: CONTRACTOR,
    at: 'Antiepidemic/AntiepidemicArea/Create',
    open: () => {
      const { AreaID } = store.table(disinfectionAreas).where({ ProjectID: ProID })[0]!
      return (words) => ({ AreaID, CheckDate: '2026/03/01', ObjIndex: 1, Remark: words, Appendix: 'a.jpg' })
    },
  },
  invoice: {
    who: CONTRACTOR,
    at: 'InvoiceRegister/Create',
    open: () => (words) => ({
      InvoiceRegisterModel: { ...ofContract, InvoiceNumber: '1', InvoiceCode: '1', Remark: words },
    }),
  },
  'site visa': { who: CONTRACTOR, at: 'EngineeringContact/Create', open: () => notice, next: approves(SUPERVISOR) },
  settlement: {
    who: CONTRACTOR,
    at: 'ContractSettlement/Create',
    open: () => (words) => ({
      ContractSettlementModel: { ...ofContract, Remark: words },
      TaxDetailList: [],
      WorkFlowModel,
    }),
    next: approves(SUPERVISOR),
  },
  payment: {
    who: CONTRACTOR,
    at: 'OutputPayment/Create',
    open: () => (words) => ({ OutputPayment: { ...ofContract, Theme: words }, TaxDetailList: [], WorkFlowModel }),
    next: approves(SUPERVISOR),
  },
  'pile declaration': {
    who: CONTRACTOR,
    at: 'PilingApply/Create',
    open: () => (words) => ({
      PilingApplyModel: { IncContractID, ProjectID: ProID, Remark: words, Status: 1 },
      WorkFlowModel,
    }),
  },
  'instruction to a firm': {
    who: OWNER,
    at: 'EngineeringContact_SynergyCommand/SaveOrUpdate',
    async open() {
      const EngineeringContactID = await idOf(CONTRACTOR, 'EngineeringContact/Create', notice('改道'))
      for (const who of [CONTRACTOR, SUPERVISOR]) await send(...approves(who)(EngineeringContactID))
      return (Content) => [{ EngineeringContactID, IncContractID, Content }]
    },
  },
  completion: {
    who: CONTRACTOR,
    at: 'EngineeringComplete/Create',
    async open() {
      const EngineeringContactID = await idOf(CONTRACTOR, 'EngineeringContact/Create', notice('改道'))
      return (Content) => ({
        CompleteModel: { EngineeringContactID, Status: 1 },
        CompleteItemList: [{ Content, UnitName: 'm', EntryNumber: '2', UnitPrice: '5' }],
        WorkFlowModel,
      })
    },
  },
  'decision on a document': {
    who: SUPERVISOR,
    at: 'WorkFlow/UpdateWorkFlow',
    async open() {
      last = await idOf(CONTRACTOR, 'EngineeringContact/Create', notice('改道'))
      return decision(last)
    },
    next: () => approves(OWNER)(last),
  },
  comment: {
    who: OWNER,
    at: 'MORV.Api.Admin.Course/CourseComment/Create',
    open: () => {
      const { CourseID } = store
        .table(learnPlans)
        .all()
        .find((plan) => plan.people.includes(accountOf(OWNER)))!
      return (words) => ({ CourseID, Content: words })
    },
  },
  feedback: {
    who: OWNER,
    at: 'Feedback/Create',
    open: () => (words) => ({ FeedbackModel: { Content: words }, FeedbackImgList: photos }),
  },
}

/** All tables but those of logins and receipts, which change with repeated requests. */
const tables = () => tableDefinitions.filter(({ name }) => !['signIn', 'receipt'].includes(name))
const counts = () => Object.fromEntries(tables().map((each) => [each.name, store.table(each).all().length]))
const allRows = () => tables().flatMap((each): readonly unknown[] => store.table(each).all())
/**
 * Names of the tables, except that of messages, in which a row that changed within the last minute contains this text.
 */
const placesOf = (words: string) =>
  tables()
    .filter(
      (each) =>
        each.name !== 'message' &&
        store
          .table(each)
          .changedSince(Date.now() - 60_000)
          .some((row) => !row.IsDeleted && JSON.stringify(row).includes(words)),
    )
    .map((each) => each.name)
const standsSomewhere = (words: string) => placesOf(words).length > 0

it.each(Object.entries(kinds))(
  'a %s that is sent again after a lost response is stored once, with its latest content, and undoes no later step',
  async (name, { who, at, open, next }) => {
    const form = await open()
    const key = `key ${++keys}`
    const words = [1, 2, 3].map((time) => `${name} ${time}`)
    const attempt = (time: number) => send(who, at, form(words[time]!), key)
    const first = await attempt(0)
    expect(first).toMatchObject({ State: 1 })
    const before = counts()
    expect(await attempt(1)).toMatchObject({ State: 1 })
    expect(await attempt(1)).toMatchObject({ State: 1 })
    // The counts include to-dos and messages: nobody got another one.
    expect(counts()).toEqual(before)
    expect(words.map(standsSomewhere)).toEqual([false, true, false])
    if (!next) return

    expect(await send(...next(first.PostContent as never))).toMatchObject({ State: 1 })
    const after = counts()
    const records = allRows()
    expect(await attempt(1)).toMatchObject({ State: 1 })
    expect(allRows().every((row, index) => row === records[index])).toBe(true)
    expect(await attempt(2)).toMatchObject({
      State: expect.toBeOneOf([2, 8]),
      Msg: expect.stringContaining('本次修改未保存'),
    })
    expect([counts(), standsSomewhere(words[2]!)]).toEqual([after, false])
  },
)

it.each<Step>([
  [ENGINEER, 'CheckProblem/BatchCreate', problem('裂缝')],
  [OWNER, 'Account/Update', { headimg: 'a.jpg' }],
])('a request without a key changes nothing, since the server could not recognise it again: %s %s', async (...step) => {
  const before = tables().map((each) => store.table(each).all())
  expect(await send(...step, '')).toMatchObject({ State: 2, Msg: '请求缺少 saveLocalTime' })
  expect(tables().map((each) => store.table(each).all())).toEqual(before)
})

it('the transfer of a problem can still be corrected after its author has written a message', async () => {
  const { who, at, open } = kinds['transferred problem']!
  const form = await open()
  const key = `key ${++keys}`
  const first = (await send(who, at, form('改派'), key)) as { PostContent: TakenStep }
  const { CheckProblemID } = first.PostContent.ProblemTrackingModel
  await send(who, 'CheckProblem/Communication', problemStep(CheckProblemID)('何时完成？'))
  const corrected = { ...(form('改派') as object), RectificationID: accountOf(CONTRACTOR), RectificationName: '高建军' }
  expect(await send(who, at, corrected, key)).toMatchObject({ State: 1 })
  expect(store.table(checkProblems).get(CheckProblemID)).toMatchObject({ RectificationID: accountOf(CONTRACTOR) })
})

it('a record that is sent again with its fields in another order counts as unchanged', async () => {
  const key = `key ${++keys}`
  const [first] = problem('渗漏') as { CheckProblemModel: object }[]
  const [CheckProblemID] = (await send<string[]>(ENGINEER, 'CheckProblem/BatchCreate', [first], key)).PostContent
  await send(CONTRACTOR, 'CheckProblem/PendingRetest', problemStep(CheckProblemID!)('已修'))
  const fields = [...Object.entries(first!.CheckProblemModel).reverse(), ['Remark', null]] as const
  const again = [{ ...first, CheckProblemModel: Object.fromEntries(fields) as object }]
  expect(await send(ENGINEER, 'CheckProblem/BatchCreate', again, key)).toMatchObject({ State: 1 })
})

type Row = Readonly<Record<string, unknown>>
const rowsOf = (definition: (typeof tableDefinitions)[number]) => store.table(definition).all() as Row[]

/** Adds these fields to each record in a request content, except to photos. */
const withFields = (content: unknown, fields: object): unknown => {
  if (Array.isArray(content)) return content.map((each) => withFields(each, fields))
  if (!content || typeof content !== 'object' || 'FileUrl' in content || 'PicUrl' in content) return content
  const parts = Object.entries(content).map(([field, value]) => [field, withFields(value, fields)] as const)
  return { ...Object.fromEntries(parts), ...fields }
}

it.each(Object.entries(kinds))(
  'a %s that names the ids of other records changes none of them',
  async (name, { who, at, open }) => {
    const form = await open()
    const key = `key ${++keys}`
    const before = new Map(tables().map((each) => [each, rowsOf(each)]))
    await send(who, at, form(`${name} 4`), key)
    const victims = tables().flatMap((each) => {
      const known = before.get(each) ?? []
      const victim = rowsOf(each).length > known.length && known.find(({ CreaterID }) => CreaterID !== accountOf(who))
      return victim ? [{ each, victim }] : []
    })
    const ids = Object.fromEntries(victims.map(({ each, victim }) => [each.key, victim[each.key]]))
    await send(
      who,
      at,
      withFields(form(`${name} 5`), { ...ids, CreaterID: `forged ${name}`, CreaterName: `forged ${name}` }),
      key,
    )
    for (const { each, victim } of victims)
      expect(store.table(each).get(String(victim[each.key])), each.name).toBe(victim)
    expect(placesOf(`forged ${name}`)).toEqual([])
  },
)

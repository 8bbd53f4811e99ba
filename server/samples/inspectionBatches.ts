import { PROBLEM_STATUS, PROBLEM_STEP } from '../../src/services/checkProblems/actions'
import { INSPECTION_BATCH_STATUS, INSPECTION_CLASS_STATUS } from '../../src/services/specialInspection/scores'
import { accounts, sampleId } from '../company/records'
import { inspectionTemplateClasses, inspectionItems, inspectionTemplates } from '../dictionaries/records'
import type { Store } from '../store/store'
import { DAY, HOUR, timeWithSlashes } from '../times'
import { assignProblemTask } from '../work/checkProblems'
import {
  inspectionBatchClasses,
  inspectionBatchDetails,
  type InspectionBatch,
  inspectionBatches,
} from '../work/specialInspection'
import { problemTypeOfCheckItem } from '../work/problemTypes'
import { sendMessage } from '../work/tasks'
import { addStory, builder, engineer, type Story, supervisor } from './parts/problems'
import { Chance, type Site, sitesOf } from './parts/sites'
import { addClass, addTemplate, addTemplates, SCORED, UNSCORED } from './parts/templates'

const { OPEN, RECTIFIED, UNASSIGNED, CLOSED, RETURNED, DONE, VOID } = PROBLEM_STATUS
const [regionManager, groupManager] = ['13800000005', '13800000006']

interface Plan {
  /** The batch's id is derived from this name. */
  name: string
  template: string
  inspectors: string[]
  manager: string
  copied: string[]
  /** Days since the batch was created. */
  age: number
  CheckType: number
  Status?: number
}

function peopleOf(store: Store, mobiles: readonly string[]) {
  const people = mobiles.flatMap((Mobile) => store.table(accounts).where({ Mobile }))
  return [people.map(({ ID }) => ID).join(), people.map(({ UserName }) => UserName).join()] as const
}

const dayText = (time: number) =>
  timeWithSlashes(time)
    .slice(0, 10)
    .replace(/(\d+)\/(\d+)\/(\d+)/, '$1年$2月$3日')

function addBatch(store: Store, { project: { ProID, ProName } }: Site, plan: Plan): InspectionBatch {
  const template = store.table(inspectionTemplates).get(sampleId(plan.template))!
  const time = Date.now() - plan.age * DAY
  const [PrincipalID, PrincipalName] = peopleOf(store, plan.inspectors)
  const [PersonLiableID, PersonLiableName] = peopleOf(store, [plan.manager])
  const [CcAccountStr, CcAccountNameStr] = peopleOf(store, plan.copied)
  return store.table(inspectionBatches).put({
    InspectionBatchID: sampleId(plan.name),
    InspectionBatchName: dayText(time) + template.TemplateName,
    ProID,
    ProName,
    InspectionTemplateID: template.InspectionTemplateID,
    InspectionTemplateName: template.TemplateName,
    ScoringType: template.ScoringType,
    IsOpenScore: template.IsOpenScore,
    CheckType: plan.CheckType,
    PrincipalID,
    PrincipalName,
    PersonLiableID,
    PersonLiableName,
    SupervisorID: '',
    SupervisorName: '',
    CcAccountStr,
    CcAccountNameStr,
    ContractRangeID: null,
    ContractRangeName: null,
    PlanDate: `${timeWithSlashes(time).slice(0, 10)} 00:00:00`,
    Note: '',
    CreateTime: timeWithSlashes(time),
    IsDeleted: false,
    IsClosed: false,
    Status: plan.Status ?? INSPECTION_BATCH_STATUS.OPEN,
    ConstructionArea: null,
    FractionalFloating: null,
    SituationDescription: null,
    TotalScore: null,
    images: [],
    handlers: [PrincipalID.split(',')[0]!],
  })
}

const reply: NonNullable<Story['steps']>[number] = [PROBLEM_STEP.REPLY, 'rectifier', '已按要求整改完成，请复验']

/** Sample problems. `item`: the name of the check item on which the problem was found. */
const stories: (Story & { item: string })[] = [
  {
    status: OPEN,
    due: -1,
    item: '外窗',
    text: '外窗淋水后窗台下口渗漏',
    photo: 'leak',
    level: '突出问题',
    rectifier: builder,
  },
  {
    status: OPEN,
    due: 5,
    item: '临边',
    text: '楼层临边防护栏杆松动',
    photo: 'opening',
    level: '个别问题',
    rectifier: builder,
  },
  {
    status: RECTIFIED,
    due: 2,
    item: '构造柱',
    text: '构造柱顶部未浇筑密实',
    photo: 'rebar',
    level: '个别问题',
    rectifier: builder,
    steps: [reply],
  },
  { status: UNASSIGNED, due: 6, item: '混凝土外观', text: '剪力墙根部烂根', photo: 'rebar', level: '系统问题' },
  { status: UNASSIGNED, due: 7, item: '配电箱', text: '配电箱箱门未锁', photo: 'opening', level: '个别问题' },
  {
    status: DONE,
    due: -2,
    item: '卫生间',
    text: '卫生间管根渗水',
    photo: 'leak',
    level: '突出问题',
    rectifier: builder,
    steps: [reply, [PROBLEM_STEP.AGREE, 'retester', '闭水 24 小时无渗漏']],
  },
  {
    status: CLOSED,
    due: -4,
    item: '脚手板',
    text: '脚手板未满铺',
    photo: 'opening',
    level: '个别问题',
    steps: [[PROBLEM_STEP.CLOSE, 'creator', '架体已拆除']],
  },
  {
    status: RETURNED,
    due: -3,
    item: '材料堆放',
    text: '材料堆放占用消防通道',
    photo: 'opening',
    level: '个别问题',
    steps: [[PROBLEM_STEP.RETURN, 'rectifier', '不属于我单位施工范围']],
  },
  {
    status: VOID,
    due: -3,
    item: '空鼓开裂',
    text: '墙面抹灰空鼓',
    photo: 'crack',
    level: '个别问题',
    steps: [[PROBLEM_STEP.VOID, 'creator', '重复登记']],
  },
]

/** Adds problems in every state to a batch. The second one has no deadline. */
function addProblems(store: Store, site: Site, batch: InspectionBatch) {
  const chance = new Chance()
  const classes = new Set(
    store
      .table(inspectionTemplateClasses)
      .where({ InspectionTemplateID: batch.InspectionTemplateID })
      .map((row) => row.InspectionTemplateChildID),
  )
  const items = store
    .table(inspectionItems)
    .all()
    .filter((item) => classes.has(item.InspectionTemplateChildID) && item.TopID !== item.InspectionCheckItemID)
  stories.forEach(({ item: name, ...story }, number) => {
    const item = items.find(({ CheckItemName }) => CheckItemName === name)!
    const time = Date.now() - 2 * DAY - number * HOUR
    const problem = addStory(
      store,
      site,
      { ...story, creator: supervisor, retester: supervisor },
      number,
      time,
      chance,
      {
        CheckProblemID: sampleId(`${batch.InspectionBatchID} ${number}`),
        ProblemType: 2,
        CheckBatchID: batch.InspectionBatchID,
        CheckBatchName: batch.InspectionBatchName,
        CheckItemID: item.InspectionCheckItemID,
        CheckItemName: item.CheckItemName,
        CheckProblemType: problemTypeOfCheckItem(store, item.InspectionCheckItemID),
        RectificationRequest: '按规范整改后上传同角度照片',
        ...(number === 1 && { RectificationDate: null }),
      },
    )
    if ([OPEN, RECTIFIED, UNASSIGNED].some((status) => status === story.status)) assignProblemTask(store, problem, time)
  })
}

/** Adds a measured result whose values were recorded on a computer, and a submitted class. */
function addResults(store: Store, { InspectionBatchID, PrincipalID }: InspectionBatch) {
  const CreaterID = PrincipalID.split(',')[0]!
  const classNamed = (InspectionTemplateChildName: string) =>
    store
      .table(inspectionTemplateClasses)
      .where({ InspectionTemplateID: sampleId(SCORED), InspectionTemplateChildName })[0]!
  const measuring = classNamed('实测实量')
  const InspectionTemplateChildID = measuring.InspectionTemplateChildID
  const [item] = store.table(inspectionItems).where({ InspectionTemplateChildID, CheckItemName: '门窗洞口尺寸' })
  store.table(inspectionBatchDetails).put({
    InspectionBatchDetailID: sampleId(`${InspectionBatchID} measured`),
    InspectionBatchID,
    InspectionTemplateChildID,
    InspectionCheckItemID: item!.InspectionCheckItemID,
    CreaterID,
    Total: 20,
    Burst: 3,
    Score: 8.5,
    IsRecord: true,
    images: [],
  })
  const submitted = classNamed('资料管理')
  for (const { InspectionCheckItemID, TopID } of store
    .table(inspectionItems)
    .where({ InspectionTemplateChildID: submitted.InspectionTemplateChildID })) {
    if (TopID === InspectionCheckItemID) continue
    store.table(inspectionBatchDetails).put({
      InspectionBatchDetailID: sampleId(`${InspectionBatchID} ${InspectionCheckItemID}`),
      InspectionBatchID,
      InspectionTemplateChildID: submitted.InspectionTemplateChildID,
      InspectionCheckItemID,
      CreaterID,
      IsQualified: true,
      Deduction: 0,
    })
  }
  store.table(inspectionBatchClasses).put({
    InspectionBatchChildID: sampleId(`${InspectionBatchID} submitted`),
    InspectionBatchID,
    CreaterID,
    InspectionTemplateChildID: submitted.InspectionTemplateChildID,
    Status: INSPECTION_CLASS_STATUS.SUBMITTED,
    TotalScore: 100,
    Weights: submitted.Weights,
  })
}

export function fill(store: Store): void {
  addTemplates(store)
  const [site, other] = sitesOf(store)
  if (!site || !other) return
  addProblems(
    store,
    site,
    addBatch(store, site, {
      name: 'inspection batch',
      template: UNSCORED,
      inspectors: [supervisor, groupManager],
      manager: engineer,
      copied: [regionManager],
      age: 2,
      CheckType: 3,
    }),
  )
  addResults(
    store,
    addBatch(store, site, {
      name: 'scored inspection batch',
      template: SCORED,
      inspectors: [engineer, supervisor],
      manager: builder,
      copied: [regionManager, groupManager],
      age: 1,
      CheckType: 1,
    }),
  )
  const elsewhere = addBatch(store, other, {
    name: 'inspection batch elsewhere',
    template: UNSCORED,
    inspectors: [supervisor],
    manager: builder,
    copied: [regionManager],
    age: 9,
    CheckType: 2,
    Status: INSPECTION_BATCH_STATUS.FINISHED,
  })
  addProblems(store, other, elsewhere)
  for (const id of [elsewhere.PersonLiableID, elsewhere.CcAccountStr!]) {
    sendMessage(store, id, {
      module: 14,
      record: elsewhere.InspectionBatchID,
      place: other.project,
      next: [],
      code: 8,
      title: '专项检查已完成',
      text: elsewhere.InspectionBatchName,
      time: Date.now() - DAY,
    })
  }
}

/** Adds a template class of 1,500 items, and 5,000 batches on the first site. */
export function fillMany(store: Store): void {
  const [site] = sitesOf(store)
  const template = 'large inspection template'
  addTemplate(store, template, '大型专项检查', 1, false)
  const add = addClass(store, { template, name: '全部检查项', number: 1, type: 1, weight: 100 })
  for (let group = 1; group <= 50; group++) {
    const top = add(`第${group}组`, { score: 30, weight: 2 })
    for (let part = 1; part < 30; part++) add(`检查项 ${group}-${part}`, { score: 1, parent: top, top, level: 2 })
  }
  for (let number = 0; site && number < 5000; number++) {
    addBatch(store, site, {
      name: `inspection batch ${number}`,
      template,
      inspectors: [supervisor],
      manager: engineer,
      copied: [],
      age: 3 + number / 10,
      CheckType: 3,
    })
  }
}

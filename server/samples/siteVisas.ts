import {
  type CompletionBillLine,
  type ChangeType,
  DESIGN_CHANGE,
  SITE_VISA,
} from '../../src/services/changeOrders/records'
import { projects, sampleId } from '../company/records'
import { parameterExtensions, settingParameters } from '../dictionaries/records'
import { type PhotoSubject, sitePhotoAddress } from '../drawings/photos'
import type { Store } from '../store/store'
import { DAY, timeWithDashes, timeWithSlashes } from '../times'
import {
  calculateBillAmount,
  changeNotices,
  changeCompletions,
  issueSynergyCommands,
  type StoredNotice,
  synergyCommands,
} from '../work/changeOrders'
import { incContracts, type StoredContract } from '../work/contracts'
import { operateLogs } from '../work/workflow/flows'
import { addApproval, attachFile } from './parts/approvals'
import { Chance, type Person, type Site, sitesOf } from './parts/sites'

interface Story {
  text: string
  amount: number
  status: number
  /** Days since the notice reached its status. */
  days: number
  /** While the approval is on site (status 2): the index of the current approver, after the author (0). */
  place?: number
  photo?: PhotoSubject
}

const notices: Story[] = [
  { text: '1#楼标准层阳台栏板改为玻璃栏杆', amount: 186_500, status: 2, place: 2, days: 6, photo: 'opening' },
  { text: '地下室集水井由6座增加至9座，位置见附图', amount: 42_300.5, status: 4, days: 20, photo: 'leak' },
  { text: '售楼处雨棚结构加固', amount: 58_000, status: 4, days: 25, photo: 'rebar' },
  { text: '1#、2#楼外墙涂料颜色调整', amount: 96_000, status: 3, days: 2 },
  { text: '消防水池扩容', amount: 230_000, status: 5, days: 1 },
  { text: '样板房户型优化', amount: 35_800, status: 255, days: 40 },
  { text: '临时道路硬化', amount: 21_000.05, status: 1, days: 0 },
  { text: '基坑渗漏抢险支护', amount: 118_000, status: 2, place: 1, days: 1, photo: 'leak' },
]
/**
 * More notices for the first site, so that it has completions in every state. The last notice has no completion yet.
 */
const further: Story[] = [
  '屋面排气道增设',
  '电梯厅墙砖规格调整',
  '车库坡道防滑槽',
  '首层雨水口移位',
  '配电间防火门升级',
  '围墙基础换填',
].map((text, index) => ({ text, amount: 8_000 + index * 1_250, status: 4, days: 12 + index }))
/** The states of the completions, in the order of the approved notices to which they belong. */
const completionStates = [4, 2, 6, 1, 3, 5, 255]

const bill: Omit<CompletionBillLine, 'EngineeringCompleteItemID'>[] = [
  {
    Content: 'C30 混凝土浇筑',
    UnitName: 'm³',
    EntryNumber: 12.345,
    UnitPrice: 86.5,
    CombinedPrice: 1067.8425,
    ReceiptNumber: null,
    ReceiptContent: null,
  },
  {
    Content: 'HRB400 钢筋制作安装',
    UnitName: 't',
    EntryNumber: 3.2,
    UnitPrice: 5150.25,
    CombinedPrice: 16480.8,
    ReceiptNumber: null,
    ReceiptContent: null,
  },
]

const dictionaries: [id: string, value: unknown][] = [
  [
    'ac881599-bdc7-45e6-a915-7422f3949b79',
    [
      {
        id: '1',
        name: '现场签证',
        children: [
          { id: '11', name: '现场条件变化' },
          { id: '12', name: '甲方要求' },
          { id: '13', name: '不可预见' },
        ],
      },
      {
        id: '2',
        name: '设计优化',
        children: [
          { id: '21', name: '设计缺陷' },
          { id: '22', name: '功能调整' },
        ],
      },
      { id: '3', name: '规范更新', children: [{ id: '31', name: '新规范实施' }] },
    ],
  ],
  [
    'f43bc1b4-4467-435d-81ed-cbaddf1b1fca',
    ['基础施工', '主体施工', '装饰装修'].map((name, index) => ({ id: String(index + 1), name })),
  ],
  [
    'aaedd131-91bf-4dae-bdc3-e51da0e4373f',
    ['土建', '给排水', '电气', '暖通', '景观'].map((name, index) => ({ id: index + 1, name })),
  ],
  ['8206548e-f43e-4ffc-a792-f382f2de3ec8', true],
  [
    '1b8b66bc-146d-4aaa-9d4b-c377b4ce5ade',
    [
      '按监理、甲方工程师的顺序添加',
      '变更名称应包含楼栋、部位和变更内容，60字以内',
      '请用照片记录现场，应能看清部位和做法',
      '照片应能看清变更部位的现状',
    ],
  ],
  ['bfdf975b-9529-4f2e-9e1b-7aa3ee415802', 3],
  ['ea3d7858-bd6c-4598-822c-11e23d51b68e', 1],
]

const ROLES = '1b8bc9cc-9176-4ee5-b3d1-fde1c96ff692'
const ATTACHMENTS = '1004d7ea-d727-4155-9c13-59fd5348f3fb'
const DESIGN_CHANGE_FILES = '设计变更-工程联系单审批'
const DRAWING = '变更图纸'
const extensions: [ParameterID: string, ItemName: string, entries: [name: string, value: string, must?: boolean][]][] =
  [
    [
      ROLES,
      '现场签证-联系单',
      [
        ['监理工程师', '[2]'],
        ['甲方工程师', '[1]'],
      ],
    ],
    [
      ATTACHMENTS,
      '现场签证-工程联系单审批',
      [
        ['现场照片或图纸', '扫描件或 PDF'],
        ['其他附件', ''],
      ],
    ],
    [
      ATTACHMENTS,
      '现场签证-完工确认单审批',
      [
        ['完工资料', '验收记录、隐蔽记录'],
        ['其他附件', ''],
      ],
    ],
    [
      ATTACHMENTS,
      DESIGN_CHANGE_FILES,
      [
        [DRAWING, '设计单位盖章的正式图纸', true],
        ['其他附件', ''],
      ],
    ],
    [
      ATTACHMENTS,
      '设计变更-完工确认单审批',
      [
        ['完工资料', '验收记录、隐蔽记录'],
        ['其他附件', ''],
      ],
    ],
  ]

const extensionId = (ParameterID: string, ItemName: string, name: string) =>
  sampleId(`extension ${ParameterID} ${ItemName} ${name}`)

function fillSettings(store: Store): void {
  for (const [ParameterID, value] of dictionaries) {
    store.table(settingParameters).put({ ParameterID, Code: '', Value: JSON.stringify(value) })
  }
  for (const [ParameterID, ItemName, entries] of extensions) {
    entries.forEach(([ParameterExtName, value, IsMust = false], index) =>
      store.table(parameterExtensions).put({
        ParameterExtID: extensionId(ParameterID, ItemName, ParameterExtName),
        ParameterID,
        ItemName,
        ParameterExtName,
        ParameterExtValue: ParameterID === ROLES ? '' : value,
        IsMust,
        Number: index + 1,
        ...(ParameterID === ROLES && { Value: value }),
      }),
    )
  }
}

const rolesOf = (store: Store, ItemName: string) =>
  store
    .table(parameterExtensions)
    .where({ ParameterID: ROLES, ItemName })
    .map(({ ParameterExtID, ParameterExtName, Value }) => ({ ParameterExtID, ParameterExtName, Value }))

/** The running number of the latest notice. */
let newest = 0

type Route = [starter: Person, supervisor: Person, owner: Person]

/** Attaches the drawing without which no design change can be submitted. */
function addDrawing(store: Store, { EngineeringContactID, ChangeName, CreateTime }: StoredNotice, author: Person) {
  attachFile(store, EngineeringContactID, author, CreateTime, {
    FileItemID: extensionId(ATTACHMENTS, DESIGN_CHANGE_FILES, DRAWING),
    FileItemName: DRAWING,
    text: DRAWING,
    name: ChangeName ?? '',
  })
}

function addNotice(
  store: Store,
  contract: StoredContract,
  ChangeType: ChangeType,
  story: Story,
  route: Route,
): StoredNotice {
  const { text, amount, status, days, place, photo } = story
  const { IncContractID, ContractName, PartyBID, PartyBName, ProID } = contract
  const EngineeringContactID = sampleId(`notice ${IncContractID} ${ChangeType} ${text}`)
  const time = Date.now() - (days + 2) * DAY
  const image = photo && sitePhotoAddress(photo, 40 + text.length)
  const [category, reason] =
    ChangeType === SITE_VISA
      ? [
          ['1', '现场签证'],
          ['11', '现场条件变化'],
        ]
      : [
          ['2', '设计优化'],
          ['22', '功能调整'],
        ]
  const notice: StoredNotice = {
    EngineeringContactID,
    IncContractID,
    ContractName,
    PartyBID,
    PartyBName,
    ProID,
    ChangeType,
    ChangeName: text,
    ProName: store.table(projects).get(ProID)!.ProName,
    ProOrgID: store.table(projects).get(ProID)!.OrgID,
    ChangeNo: `${ChangeType === SITE_VISA ? 'XCQZ' : 'SJBG'}-2026-${String(++newest).padStart(4, '0')}`,
    ChangeCategoryID: category[0]!,
    ChangeCategoryName: category[1]!,
    ChangeReasonsID: reason[0]!,
    ChangeReasons: reason[1]!,
    RelatedMajorsID: '1,3',
    RelatedMajors: '土建,电气',
    ProposedStageID: '2',
    ProposedStage: '主体施工',
    DeclaredAmount: amount,
    IsNeedCompleteConfirm: 1,
    IsPurchase: 0,
    SealStatus: Number(status !== 1),
    DeclarationTime: timeWithSlashes(time).slice(0, 10),
    PlanStartDate: timeWithDashes(time + 3 * DAY),
    PlanCompleteDate: timeWithDashes(time + 20 * DAY),
    PositionDesciption: '现场尚未施工',
    ChangeContent: text,
    DetaileReasons: '按现场会议纪要执行',
    workFlowAccountNameIds: '',
    workFlowAccountNameStr: '',
    ImgUrl: image ?? null,
    Status: status,
    CreaterID: route[0].ID,
    CreateTime: timeWithDashes(time),
    taxLines: [
      {
        TaxDetailID: sampleId(`tax line ${EngineeringContactID}`),
        TaxCategoryName: '建筑服务',
        TaxRate: 0.09,
        AssessAmountTax: amount,
        AssessAmount: amount * 0.91,
        Type: ChangeType,
      },
    ],
  }
  store.table(changeNotices).put(notice)
  addApproval(store, {
    type: ChangeType === SITE_VISA ? 1 : 6,
    id: EngineeringContactID,
    people: route,
    Status: status,
    place,
    days,
    images: image ? [image] : [],
    roles: ChangeType === SITE_VISA ? rolesOf(store, '现场签证-联系单') : [],
  })
  if (ChangeType === DESIGN_CHANGE && status !== 1) addDrawing(store, notice, route[0])
  if (status === 4) issueSynergyCommands(store, notice)
  return notice
}

function addCompletion(store: Store, notice: StoredNotice, Status: number, route: Route): void {
  const { EngineeringContactID, ChangeType, ChangeName, PartyBID, PartyBName, ProID, ProName, ProOrgID } = notice
  const [order] = store.table(synergyCommands).where({ EngineeringContactID })
  if (!order) return
  const EngineeringCompleteID = sampleId(`completion ${EngineeringContactID}`)
  const time = Date.now() - 4 * DAY
  const items = bill.map((line, index) => ({
    ...line,
    EngineeringCompleteItemID: sampleId(`bill ${EngineeringCompleteID} ${index}`),
    ...(Status > 3 && { ReceiptNumber: line.EntryNumber, ReceiptContent: '与现场一致' }),
  }))
  store.table(changeCompletions).put({
    EngineeringCompleteID,
    EngineeringContactID,
    ChangeName,
    ChangeType,
    SynergyCommandID: order.SynergyCommandID,
    SynergyCommandName: order.SynergyCommandName,
    PartyBOrgID: PartyBID,
    PartyBName,
    ProID,
    ProName,
    ProOrgID,
    CompleteNo: `WGQR-2026-${String(store.table(changeCompletions).all().length + 1).padStart(4, '0')}`,
    DeclaredAmount: calculateBillAmount(items, 'EntryNumber'),
    ConfirmAmount: Status > 3 ? calculateBillAmount(items, 'ReceiptNumber') : 0,
    ChangeDesciption: notice.PositionDesciption,
    CompleteDescribe: '已按指令单施工完成，资料齐全',
    CreaterName: route[0].UserName,
    DeclarationTime: timeWithSlashes(time).slice(0, 10),
    ConstructionStartTime: timeWithDashes(time - 9 * DAY),
    ConstructionEndTime: timeWithDashes(time - DAY),
    workFlowAccountNameIds: '',
    workFlowAccountNameStr: '',
    IsProduceCost: 1,
    SealStatus: 1,
    ImgUrl: null,
    Status,
    CreaterID: route[0].ID,
    CreateTime: timeWithDashes(time),
    items,
  })
  if (![1, 255].includes(Status)) store.table(synergyCommands).update(order.SynergyCommandID, { IsSubmitComplete: 0 })
  addApproval(store, {
    type: ChangeType === SITE_VISA ? 2 : 7,
    id: EngineeringCompleteID,
    people: route,
    Status,
    days: Status === 2 ? 5 : 1,
  })
}

function routeOf({ builders, supervisors, engineers }: Site, chance: Chance, PartyBID: string): Route | null {
  const starter = builders.find(({ OrgID }) => OrgID === PartyBID)
  return starter && supervisors.length && engineers.length
    ? [starter, chance.pick(supervisors), chance.pick(engineers)]
    : null
}

export function fill(store: Store): void {
  fillSettings(store)
  const chance = new Chance()
  for (const [place, site] of sitesOf(store).entries()) {
    const [contract] = store.table(incContracts).where({ ProID: site.project.ProID })
    const route = contract && routeOf(site, chance, contract.PartyBID)
    if (!route) continue
    for (const type of [SITE_VISA, DESIGN_CHANGE] as const) {
      const states = [...completionStates]
      for (const story of place ? notices : [...notices, ...further]) {
        const notice = addNotice(
          store,
          contract,
          type,
          type === SITE_VISA ? story : { ...story, text: `${story.text}（图纸变更）` },
          route,
        )
        const state = story.status === 4 && states.shift()
        if (state) addCompletion(store, notice, state, route)
      }
    }
    const [first] = store.table(changeNotices).where({ IncContractID: contract.IncContractID })
    store.table(operateLogs).put({
      ID: sampleId(`log ${first!.EngineeringContactID}`),
      BusiessTableID: first!.EngineeringContactID,
      CreaterName: '成本系统',
      CreateTime: timeWithSlashes(Date.now() - DAY),
      Content: '已进入成本复核',
      LogType: 2,
    })
  }
}

/** Adds 20,000 notices to one site, two thirds of them still in approval. */
export function fillMany(store: Store): void {
  const chance = new Chance()
  const [site] = sitesOf(store)
  const [contract] = store.table(incContracts).where({ ProID: site!.project.ProID })
  const route = routeOf(site!, chance, contract!.PartyBID)!
  for (let number = 1; number <= 20_000; number++) {
    const text = `${number}号部位零星变更`
    addNotice(
      store,
      contract!,
      1,
      { text, amount: 1000 + number, status: number % 3 ? 2 : 4, days: number % 300, place: 1 },
      route,
    )
  }
}

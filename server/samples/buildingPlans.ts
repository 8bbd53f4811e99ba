import {
  COMPLETED_PLAN_NODE_STATUS,
  PLAN_NODE_REPORT_STATE,
  PLAN_NODE_REPORT_TYPE,
} from '../../src/services/progressPlans/rules'
import { accounts, type Building, buildings, sampleId } from '../company/records'
import { sitePhotoAddress } from '../drawings/photos'
import type { Store } from '../store/store'
import { DAY, HOUR, startOfDay, timeWithDashes } from '../times'
import { assignPlanNodeTask, nodeRecordings, type ScheduleItem, scheduleItems } from '../work/progressPlans'
import { sendMessage } from '../work/tasks'
import { concretedAt } from './parts/growth'
import { builder, engineer, supervisor } from './parts/problems'
import { byMobile, Chance, type Person, type Site, sitesOf } from './parts/sites'

const { WAITING, REPORTED, REJECTED, APPROVED } = PLAN_NODE_REPORT_STATE

/** The nodes of a plan: each is due so many weeks after a storey was concreted. */
const nodes: [part: string, name: string, level: string, storey: number | 'top', weeks: number][] = [
  ['地基与基础', '桩基施工完成', '二级节点', 0, -16],
  ['地基与基础', '土方开挖完成', '二级节点', 0, -10],
  ['地基与基础', '基础底板浇筑', '一级节点', 0, -5],
  ['地下室', '地下室结构完成', '二级节点', 0, 0],
  ['主体结构', '施工至三层', '三级节点', 3, 0],
  ['主体结构', '施工至五层', '三级节点', 5, 0],
  ['砌体工程', '一层砌体完成', '三级节点', 1, 6],
  ['主体结构', '施工至十层', '三级节点', 10, 0],
  ['外立面', '五层以下外窗安装', '二级节点', 5, 6],
  ['装饰装修', '三层以下室内抹灰', '二级节点', 3, 10],
  ['主体结构', '主体结构封顶', '一级节点', 'top', 0],
  ['竣工验收', '竣工备案', '一级节点', 'top', 75],
]

/** What became of a node: how many days after its last day it was completed, or the state of its review. */
type Fate = { late: number; state?: never } | { state: number; late?: never }

/** The nodes of the first building that were late, or that are being reviewed, by their index in `nodes`. */
const firstBuilding: Record<number, Fate> = {
  2: { late: 8 },
  5: { late: 6 },
  7: { state: REJECTED },
  9: { state: REPORTED },
}

/** One node in ten is late. */
const randomFate = (chance: Chance): Fate => ({ late: chance.next() < 0.1 ? 12 : -chance.below(6) })

interface People {
  principal: Person
  reviewers: Person[]
  /** The open nodes have no reviewer yet. */
  isUnnamed?: boolean
  copied: Person[]
}

function record(
  store: Store,
  node: ScheduleItem,
  step: number,
  by: Person,
  facts: { AuditStatus: number; RecordingType?: number; text: string; time: number },
) {
  const { AuditStatus, RecordingType = PLAN_NODE_REPORT_TYPE.COMPLETION, text: Content, time } = facts
  const isReport = AuditStatus === REPORTED || AuditStatus === 0
  store.table(nodeRecordings).put({
    ScheduleItemRecordingID: sampleId(`${node.ScheduleItemID} ${step}`),
    ScheduleItemID: node.ScheduleItemID,
    Content,
    RecordingType,
    AuditStatus,
    CreaterID: by.ID,
    CreaterName: by.UserName,
    CompanyLevelOrgName: by.OrgName,
    AccountHeadImg: '',
    CreateTime: timeWithDashes(time),
    ...(isReport &&
      RecordingType === PLAN_NODE_REPORT_TYPE.COMPLETION && { ReviewerID: node.ReviewerID, Reviewer: node.Reviewer }),
    images: isReport
      ? [0, 1].map((Number) => ({ FileUrl: sitePhotoAddress('rebar', step * 2 + Number), FileType: '.jpg', Number }))
      : [],
  })
}

/** Adds the reports and reviews that have led to the node's present state. */
function addHistory(store: Store, node: ScheduleItem, { principal, reviewers }: People, time: number) {
  const reviewer = reviewers.find(({ ID }) => ID === node.ReviewerID)!
  record(store, node, 0, principal, {
    AuditStatus: 0,
    RecordingType: PLAN_NODE_REPORT_TYPE.STAGE,
    text: '已完成八成，材料和人员到位',
    time: time - 5 * DAY,
  })
  record(store, node, 1, principal, { AuditStatus: REPORTED, text: '现场已全部完成，请审核', time })
  if (node.AuditStatus === APPROVED)
    record(store, node, 2, reviewer, { AuditStatus: APPROVED, text: '现场核实无误', time: time + 6 * HOUR })
  if (node.AuditStatus === REJECTED)
    record(store, node, 2, reviewer, { AuditStatus: REJECTED, text: '西侧还有两跨没有完成', time: time + 6 * HOUR })
}

function addPlan(
  store: Store,
  { ProID, ProName }: Site['project'],
  building: Building,
  fateOf: (index: number) => Fate,
  people: People,
) {
  const { principal, reviewers, copied, isUnnamed } = people
  const { BuildingID, BuildingName, FloorCount } = building
  const today = startOfDay(Date.now())
  nodes.forEach(([NodeBreakdownName, ScheduleItemName, NodeLevelName, storey, weeks], index) => {
    const height = storey === 'top' ? FloorCount : storey
    if (height > FloorCount) return
    const due = startOfDay(concretedAt(ProName, building, height) + weeks * 7 * DAY)
    const { late, state: review } = fateOf(index)
    // Before 18:00, so that no node which was completed on its last day counts as late.
    const reported = (review ? today - 2 * DAY : due + late! * DAY) + 15 * HOUR
    const state = review ?? (reported < today ? APPROVED : WAITING)
    const isCompleted = state === APPROVED
    const reviewer = isUnnamed && state === WAITING ? null : reviewers[index % reviewers.length]
    const CompleteTime = timeWithDashes(due + 18 * HOUR)
    const node = store.table(scheduleItems).put({
      ScheduleItemID: sampleId(`node ${BuildingID} ${index}`),
      ScheduleID: sampleId(`plan ${BuildingID}`),
      ProID,
      ScheduleName: `${BuildingName}进度计划`,
      BuildingID,
      BuildingName,
      NodeBreakdownName,
      ScheduleItemName,
      NodeLevelName,
      CompleteTime,
      ActualCompleteTime: isCompleted ? timeWithDashes(reported) : null,
      Status: isCompleted ? COMPLETED_PLAN_NODE_STATUS : 1,
      AuditStatus: state,
      PrincipalID: principal.ID,
      PrincipalName: principal.UserName,
      ReviewerID: reviewer?.ID ?? null,
      Reviewer: reviewer?.UserName ?? null,
      ReportTime: state === WAITING ? CompleteTime : timeWithDashes(reported),
      CcAccountStr: copied.map(({ ID }) => ID).join(),
    })
    if (state !== WAITING) addHistory(store, node, people, reported)
    if (!isCompleted) assignPlanNodeTask(store, node, Math.min(Date.now() - HOUR, reported))
  })
}

/** People with sample accounts work on the first building only, and get copies for the second one. */
function peopleOf(store: Store, site: Site, number: number): People {
  const pick = (people: Person[], mobile: string) => byMobile(store, people, mobile)!
  const users = [
    pick(site.builders, builder),
    pick(site.supervisors, supervisor),
    pick(site.engineers, engineer),
  ] as const
  if (!number) return { principal: users[0], reviewers: [users[1], users[2]], copied: [users[2]] }
  const others = (people: Person[]) =>
    people.filter(({ ID }) => !store.table(accounts).get(ID)?.Mobile.startsWith('138'))
  const builders = others(site.builders)
  return {
    principal: builders[number % builders.length]!,
    reviewers: others(site.supervisors).slice(0, 2),
    isUnnamed: number === 3,
    copied: number === 1 ? [...users] : [],
  }
}

function tellOfPlan(store: Store, { project, engineers }: Site) {
  const [{ ScheduleID: record } = { ScheduleID: '' }] = store.table(scheduleItems).where({ ProID: project.ProID })
  sendMessage(store, byMobile(store, engineers, engineer)!.ID, {
    module: 21,
    record,
    place: project,
    next: [],
    code: 9,
    title: '进度计划已下发',
    text: `${project.ProName} 各楼栋进度计划`,
    time: Date.now() - 2 * DAY,
  })
}

export function fill(store: Store): void {
  const chance = new Chance()
  sitesOf(store).forEach((site, place) => {
    store
      .table(buildings)
      .where({ ProjectID: site.project.ProID })
      .forEach((building, number) => {
        const fateOf = (index: number) =>
          place || number ? randomFate(chance) : (firstBuilding[index] ?? { late: -1 })
        addPlan(store, site.project, building, fateOf, peopleOf(store, site, place ? number + 10 : number))
      })
    if (!place) tellOfPlan(store, site)
  })
}

/** Adds twenty plans of a thousand nodes each to the second site. */
export function fillMany(store: Store): void {
  const [node] = store.table(scheduleItems).all()
  const { project } = sitesOf(store)[1]!
  for (let number = 0; node && number < 20_000; number++) {
    const plan = Math.floor(number / 1000) + 1
    store.table(scheduleItems).put({
      ...node,
      ScheduleItemID: sampleId(`node ${number}`),
      ScheduleID: sampleId(`plan ${plan}`),
      ProID: project.ProID,
      ScheduleName: `${plan}区进度计划`,
      BuildingID: '',
      BuildingName: `${plan}区`,
      ScheduleItemName: `第${(number % 1000) + 1}步`,
      CompleteTime: timeWithDashes(Date.now() + ((number % 1000) - 500) * DAY),
      Status: 1,
      AuditStatus: WAITING,
      ActualCompleteTime: null,
    })
  }
}

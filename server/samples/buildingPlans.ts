import {
  COMPLETED_PLAN_NODE_STATUS,
  PLAN_NODE_REPORT_STATE,
  PLAN_NODE_REPORT_TYPE,
} from '../../src/services/progressPlans/rules'
import { accounts, type Building, buildings, sampleId } from '../company/records'
import { sitePhotoAddress } from '../drawings/photos'
import type { Store } from '../store/store'
import { startOfDay, timeWithDashes } from '../times'
import { assignPlanNodeTask, nodeRecordings, type ScheduleItem, scheduleItems } from '../work/progressPlans'
import { sendMessage } from '../work/tasks'
import { concretedAt, growthOf } from './parts/growth'
import { builder, engineer, supervisor } from './parts/problems'
import { beforeRest, byMobile, Chance, DAY, HOUR, type Person, type Site, sitesOf } from './parts/sites'

const { WAITING, REPORTED, REJECTED, APPROVED } = PLAN_NODE_REPORT_STATE

/**
 * The nodes of each plan. `at`: the storey that is concreted when the node is due, as a share of the building's height.
 * A negative number counts the weeks before the concrete of the basement.
 */
const nodes: [part: string, name: string, level: string, at: number][] = [
  ['地基与基础', '桩基施工完成', '二级节点', -16],
  ['地基与基础', '土方开挖完成', '二级节点', -10],
  ['地基与基础', '基础底板浇筑', '一级节点', -5],
  ['地下室', '地下室结构完成', '二级节点', 0],
  ['主体结构', '施工至总层数1/4', '三级节点', 0.25],
  ['主体结构', '施工至总层数1/3', '三级节点', 0.33],
  ['主体结构', '施工至总层数1/2', '三级节点', 0.5],
  ['主体结构', '施工至总层数3/5', '三级节点', 0.6],
  ['外立面', '低区外窗安装', '二级节点', 0.75],
  ['砌体工程', '低区砌体完成', '二级节点', 0.85],
  ['主体结构', '主体结构封顶', '一级节点', 1],
]

/** When a plan node is due and when it was completed, in days from today. */
interface Fate {
  due: number
  done?: number
  /** The state of the review, for a node that is not completed. */
  state?: number
}

/**
 * The nodes of the first building: two were late, one is overdue after a rejection, one waits for its review.
 */
const firstBuilding: Fate[] = [
  { due: -190, done: -194 },
  { due: -150, done: -151 },
  { due: -115, done: -107 },
  { due: -68, done: -69 },
  { due: -38, done: -39 },
  { due: -33, done: -27 },
  { due: -9, done: -10 },
  { due: -4, state: REJECTED },
  { due: 5, state: WAITING },
  { due: 20, state: REPORTED },
  { due: 50, state: WAITING },
]

/** Makes up the dates of a building's nodes from its growth. One node in ten is late. */
function fatesOf({ ProName }: Site['project'], building: Building, chance: Chance): Fate[] {
  return nodes.map(([, , , at]) => {
    const time = concretedAt(growthOf(ProName, building), at > 0 ? at * building.FloorCount : at)
    const due = Math.round((beforeRest(time) - Date.now()) / DAY)
    const delay = chance.next() < 0.1 ? 12 : -chance.below(6)
    return due + delay < 0 ? { due, done: due + delay } : { due, state: WAITING }
  })
}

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
  { ProID }: Site['project'],
  { BuildingID, BuildingName }: Building,
  fates: Fate[],
  people: People,
) {
  const { principal, reviewers, copied, isUnnamed } = people
  fates.forEach(({ due, done, state = APPROVED }, index) => {
    const [NodeBreakdownName, ScheduleItemName, NodeLevelName] = nodes[index]!
    const reviewer = isUnnamed && state === WAITING ? null : reviewers[index % reviewers.length]
    const CompleteTime = `${timeWithDashes(Date.now() + due * DAY).slice(0, 10)} 18:00:00`
    // Before 18:00, so that no node which was completed on its last day counts as late.
    const reported = startOfDay(Date.now() + (done ?? -1.5) * DAY) + 15 * HOUR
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
      ActualCompleteTime: done === undefined ? null : timeWithDashes(reported),
      Status: done === undefined ? 1 : COMPLETED_PLAN_NODE_STATUS,
      AuditStatus: state,
      PrincipalID: principal.ID,
      PrincipalName: principal.UserName,
      ReviewerID: reviewer?.ID ?? null,
      Reviewer: reviewer?.UserName ?? null,
      ReportTime: state === WAITING ? CompleteTime : timeWithDashes(reported),
      CcAccountStr: copied.map(({ ID }) => ID).join(),
    })
    if (state !== WAITING) addHistory(store, node, people, reported)
    if (state !== APPROVED) assignPlanNodeTask(store, node, Math.min(Date.now() - HOUR, reported))
  })
}

/** People with sample accounts work on the first building only, and get copies for the second one. */
function peopleOf(store: Store, site: Site, number: number): People {
  const pick = (people: Person[], mobile: string) => byMobile(store, people, mobile)!
  const known = [
    pick(site.builders, builder),
    pick(site.supervisors, supervisor),
    pick(site.engineers, engineer),
  ] as const
  if (!number) return { principal: known[0], reviewers: [known[1], known[2]], copied: [known[2]] }
  const others = (people: Person[]) =>
    people.filter(({ ID }) => !store.table(accounts).get(ID)?.Mobile.startsWith('138'))
  const builders = others(site.builders)
  return {
    principal: builders[number % builders.length]!,
    reviewers: others(site.supervisors).slice(0, 2),
    isUnnamed: number === 3,
    copied: number === 1 ? [...known] : [],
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
        const fates = place || number ? fatesOf(site.project, building, chance) : firstBuilding
        addPlan(store, site.project, building, fates, peopleOf(store, site, place ? number + 10 : number))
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

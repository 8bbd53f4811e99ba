import { type PitPoint, PIT_REVIEW_STATUS } from '../../src/services/foundationPits/records'
import { accounts, sampleId } from '../company/records'
import { parameterExtensions } from '../dictionaries/records'
import { sampleDocumentAddress } from '../drawings/documents'
import { sitePhotoAddress } from '../drawings/photos'
import type { Store } from '../store/store'
import { DAY, HOUR, timeWithDashes } from '../times'
import {
  foundationPits,
  foundationPitSchemes,
  PIT_MESSAGE_CODE,
  PIT_MODULE_CODE,
  type StoredPitScheme,
} from '../work/foundationPits'
import { assignTasks, sendMessage, type WorkStep } from '../work/tasks'
import { byMobile, Chance, type Person, type Site, sitesOf } from './parts/sites'

const ATTACHMENTS = '1004d7ea-d727-4155-9c13-59fd5348f3fb'
const OBSERVER = '省岩土工程勘察监测中心'
const categories = ['监测方案', '专家论证意见', '监测点平面布置图']
const items: [name: string, warning: number, rate: number, force: boolean][] = [
  ['支护桩顶水平位移', 30, 3, false],
  ['周边地表沉降', 25, 2, false],
  ['锚索轴力', 20, 2, true],
]
const { WAITING, PASSED, REJECTED } = PIT_REVIEW_STATUS
const WARNING = 1
const NORMAL = 2
/** The observations of a pit, newest first: the state of their review, and their number of photos. */
const stories: [Status: number, photos: number][] = [
  [WAITING, 4],
  [WAITING, 0],
  [REJECTED, 2],
  [PASSED, 3],
  [PASSED, 0],
  [REJECTED, 0],
  [PASSED, 0],
  [PASSED, 0],
  [PASSED, 1],
  [PASSED, 0],
]

const fileOf = (title: string, type: string, CreateTime: string, { ID, UserName }: Person) => ({
  FileUrl: sampleDocumentAddress(title, type),
  FileName: `${title}.${type}`,
  FileSize: 48_200,
  CreateTime,
  CreaterID: ID,
  CreaterName: UserName,
})

function fillCategories(store: Store): void {
  categories.forEach((ParameterExtName, index) =>
    store.table(parameterExtensions).put({
      ParameterExtID: sampleId(`pit file ${ParameterExtName}`),
      ParameterID: ATTACHMENTS,
      ItemName: '支护工程监测方案',
      ParameterExtName,
      ParameterExtValue: index ? '' : '经总监理工程师审批的正式方案',
      IsMust: !index,
      Number: index + 1,
    }),
  )
}

/** The values of all measured items at three points of the pit. */
const pointsOf = (id: string, isWarning: boolean, chance: Chance): PitPoint[] =>
  [1, 2, 3].flatMap((dot) =>
    items.map(([MonitorProjectName, warning, rate, force], index) => ({
      ID: sampleId(`${id} ${dot} ${index}`),
      MonitorProjectID: sampleId(`pit item ${MonitorProjectName}`),
      MonitorProjectName,
      Dot: `${'WCM'[index]}${dot}`,
      CumulativeValue: Number((warning * (isWarning && dot === 2 ? 1.1 : 0.3 + chance.next() / 2)).toFixed(1)),
      CumulativeWarningValue: warning,
      RateOfChange: Number((rate * chance.next()).toFixed(2)),
      CumulativeWarningValueOfChangeRate: rate,
      Power: force ? 180 + chance.below(60) : null,
    })),
  )

interface Pit {
  site: Site
  scheme: StoredPitScheme
  people: { reviewer: Person; observer: Person; copied: Person[] }
  chance: Chance
}

/** Adds an observation. A pit has one every three days, and every third one is late. */
function addObservation(
  store: Store,
  { site: { project }, scheme, people, chance }: Pit,
  place: number,
  [Status, photos]: (typeof stories)[number],
) {
  const { reviewer, observer, copied } = people
  const id = sampleId(`observation ${scheme.FoundationPitSchemeID} ${place}`)
  const time = Date.now() - (place * 3 + 1) * DAY - 2 * HOUR
  const hasWarned = place % 4 === 2 && scheme.MonitorLevel === 1
  const ObservationState = place ? (hasWarned ? WARNING : NORMAL) : scheme.ObservationState
  const due = [time - 27 * HOUR, time, null][place % 3]!
  const side = scheme.SupportNameStr!.slice(0, 2)
  const { FoundationPitCode } = store.table(foundationPits).put({
    FoundationPitID: id,
    FoundationPitCode: `JK-${project.ProName.slice(0, 2)}${side}-${timeWithDashes(time).slice(0, 10).replaceAll('-', '')}-${place + 1}`,
    FoundationPitSchemeID: scheme.FoundationPitSchemeID,
    ProID: project.ProID,
    ProjectName: project.ProName,
    Status,
    ObservationState,
    ObservationTime: timeWithDashes(time),
    EstimatedObservationTime: due === null ? null : timeWithDashes(due),
    NextObservationTime: timeWithDashes(time + 3 * DAY),
    CreaterID: observer.ID,
    CreaterName: observer.UserName,
    CreateTime: timeWithDashes(time + HOUR),
    CompanyOrgName: OBSERVER,
    ReviewerID: reviewer.ID,
    ReviewerName: reviewer.UserName,
    Remarks: place % 2 ? null : '雨后加测，坑顶无新增裂缝',
    ImgUrl: Array.from({ length: photos }, (_, index) =>
      sitePhotoAddress(index % 2 ? 'crack' : 'rebar', 60 + place * 4 + index),
    ).join(),
    IsDeleted: 0,
    points: pointsOf(id, ObservationState === WARNING, chance),
    copied: copied.map(({ ID }) => ID),
    files: [
      fileOf('基坑监测报告', 'pdf', timeWithDashes(time + HOUR), observer),
      fileOf('监测数据汇总', 'docx', timeWithDashes(time + HOUR), observer),
    ],
    Opinion: Status === REJECTED ? '数据与上期不连续，请复测' : null,
  })
  if (Status !== WAITING) return
  const step: WorkStep = {
    module: PIT_MODULE_CODE,
    record: id,
    place: project,
    next: [reviewer.ID],
    title: '基坑监测数据待审核',
    code: PIT_MESSAGE_CODE,
    text: `基坑监测 ${FoundationPitCode}`,
    time: time + HOUR,
  }
  assignTasks(store, step)
  for (const { ID } of copied) sendMessage(store, ID, step)
}

function addScheme(store: Store, site: Site, side: string, chance: Chance): StoredPitScheme {
  const {
    project: { ProID, ProName },
    builders,
    supervisors,
    engineers,
  } = site
  const mobileOf = (person?: Person) => (person ? store.table(accounts).get(person.ID)!.Mobile : null)
  const contact = (person?: Person) => [person?.UserName ?? null, mobileOf(person)] as const
  const [
    [ConstructContactName, ConstructMobile],
    [GeneralContactName, GeneralMobile],
    [SupervisoryContactName, SupervisoryMobile],
  ] = [contact(engineers[0]), contact(builders[0]), contact(supervisors[0])]
  const time = Date.now() - 90 * DAY
  return store.table(foundationPitSchemes).put({
    FoundationPitSchemeID: sampleId(`pit ${ProID} ${side}`),
    ProID,
    ProjectName: ProName,
    CreateTime: timeWithDashes(time),
    ObservationState: chance.next() < 0.15 ? WARNING : NORMAL,
    MonitorLevel: side === '东侧' ? 1 : 2,
    ConstructUnitName: engineers[0]?.OrgName ?? null,
    ConstructContactName,
    ConstructMobile,
    DesignUnitName: '华辰岩土设计研究院',
    DesignContactName: '宋致远',
    DesignMobile: '13700001122',
    GeneralContractorName: builders[0]?.OrgName ?? null,
    GeneralContactName,
    GeneralMobile,
    ConstructionUnitName: builders[0]?.OrgName ?? null,
    ConstructionContactName: '杜海',
    ConstructionMobile: null,
    MonitoringUnitName: OBSERVER,
    MonitoringContactName: '韩松',
    MonitoringMobile: '13700003344',
    SupervisoryUnitName: supervisors[0]?.OrgName ?? null,
    SupervisoryContactName,
    SupervisoryMobile,
    ExcavationTime: side === '东侧' ? timeWithDashes(time) : null,
    MaxDepth: side === '东侧' ? 12.6 : 8.4,
    Area: side === '东侧' ? 18_400 : 9650,
    MonitorProjectNameStr: items.map(([name]) => name).join('、'),
    SupportNameStr: `${side}二期基坑排桩加锚索支护`,
    files: categories.slice(0, 2).map((name) => ({
      ...fileOf(`二期${side}基坑${name}`, 'pdf', timeWithDashes(time), builders[0]!),
      FileType: sampleId(`pit file ${name}`),
    })),
  })
}

function pitsOf(store: Store): Pit[] {
  const chance = new Chance()
  return sitesOf(store).flatMap((site) => {
    const reviewer = byMobile(store, site.engineers, '13800000001')
    const observer = byMobile(store, site.builders, '13800000003')
    const supervisor = byMobile(store, site.supervisors, '13800000002')
    if (!reviewer || !observer || !supervisor) return []
    return ['东侧', '西侧'].map((side) => ({
      site,
      scheme: addScheme(store, site, side, chance),
      people: { reviewer, observer, copied: [supervisor] },
      chance,
    }))
  })
}

export function fill(store: Store): void {
  fillCategories(store)
  for (const pit of pitsOf(store)) stories.forEach((story, place) => addObservation(store, pit, place, story))
}

export function fillMany(store: Store): void {
  const [pit] = pitsOf(store)
  for (let place = stories.length; place < 20_000; place++) addObservation(store, pit!, place, [PASSED, place % 3])
}

import { PROBLEM_STATUS, PROBLEM_STEP } from '../../src/services/checkProblems/actions'
import {
  measuredValuesProgress,
  judgedItemsProgress,
  problemPlaceInLines,
} from '../../src/services/stationManagement/progress'
import {
  type ConstructionEntry,
  type MeasuredValue,
  STATION_STATUS,
  type StationFile,
} from '../../src/services/stationManagement/records'
import { floors, sampleId, NO_ID } from '../company/records'
import { SLAB_CONCRETING } from '../dictionaries/stationTexts'
import { stationCheckItems, stationTargets, stationTypes } from '../dictionaries/stationTypes'
import { sitePhotoAddress } from '../drawings/photos'
import type { Store } from '../store/store'
import { DAY, HOUR, parseTime, timeWithDashes } from '../times'
import { assignProblemTask } from '../work/checkProblems'
import { type StoredStation, stationRecords, pickStationPlace } from '../work/stationManagement/watches'
import { addStory, type Story, supervisor } from './parts/problems'
import { byMobile, Chance, type Person, type Site, sitesOf } from './parts/sites'

const { HANDED_OVER, COMPLETED, VOID } = STATION_STATUS
const colleague = '13800000008'

interface Plan {
  status: number
  /** How many days ago the record was started. */
  since: number
  /** The floor whose slab was concreted then. */
  floor: string
  /** The mobile numbers of the author and of the person to whom the record was handed over. */
  by: string
  to?: string
  /** The number of check items that were judged, and of values that were measured. */
  judged: number
  measured: number
  remark?: string
  problems?: number[]
}

const { OPEN, RECTIFIED, UNASSIGNED, DONE } = PROBLEM_STATUS

const plans: Plan[] = [
  {
    status: HANDED_OVER,
    since: 1,
    floor: '10',
    by: colleague,
    to: supervisor,
    judged: 4,
    measured: 3,
    remark: '夜间继续浇筑，请接着检查试块留置',
    problems: [OPEN, DONE],
  },
  {
    status: HANDED_OVER,
    since: 2,
    floor: '10',
    by: supervisor,
    to: colleague,
    judged: 2,
    measured: 0,
    remark: '泵车故障，等待修复',
  },
  {
    status: COMPLETED,
    since: 15,
    floor: '11',
    by: supervisor,
    judged: 6,
    measured: 7,
    problems: [DONE, PROBLEM_STATUS.VOID],
  },
  {
    status: COMPLETED,
    since: 22,
    floor: '10',
    by: colleague,
    judged: 6,
    measured: 7,
    problems: [RECTIFIED, UNASSIGNED],
  },
  {
    status: VOID,
    since: 29,
    floor: '8',
    by: supervisor,
    to: colleague,
    judged: 1,
    measured: 1,
    remark: '部位登记有误',
  },
]

const values: Record<string, string> = {
  坍落度: '180',
  入模温度: '22',
  分层厚度: '300',
  板厚: '121',
  标高偏差: '4',
  试块组数: '3',
  环境温度: '19',
}

const filesOf = (number: number): StationFile[] => [
  { FileUrl: sitePhotoAddress('rebar', number), FileName: '现场照片.jpg', category: 'album' },
]

function catalogueOf(store: Store) {
  const [type] = store.table(stationTypes).where({ SupervisorTypeName: SLAB_CONCRETING })
  if (!type) throw new Error('The sample catalogue lacks the type of side station that is watched')
  const items = store.table(stationCheckItems).where({ SupervisorTypeID: type.SupervisorTypeID })
  const targets = items.flatMap((item) =>
    store
      .table(stationTargets)
      .where({ SupervisorTypeCheckItemID: item.SupervisorTypeCheckItemID })
      .map((target): MeasuredValue => ({
        ...target,
        CheckItemName: item.CheckItemName,
        SupervisorTypeID: type.SupervisorTypeID,
        SupervisorTypeName: type.SupervisorTypeName,
        TargetValue: values[target.TargetName] ?? '1',
      })),
  )
  return { type, items, targets }
}

type Catalogue = ReturnType<typeof catalogueOf>

/** A floor of one unit. The next number gives the next unit, the first ones those of the first building. */
function placeOf(store: Store, site: Site, floor: string, number: number) {
  const units = [
    ...new Map(
      site.rooms
        .filter(({ FloorName }) => FloorName === floor)
        .map((room) => [`${room.BuildingID} ${room.BuildingUnitID}`, room]),
    ).values(),
  ]
  const { BuildingID, BuildingName, BuildingUnitID, UnitName, FloorID, FloorName } = units[number % units.length]!
  const unit = BuildingUnitID === NO_ID ? null : UnitName
  const place = {
    BuildingID,
    BuildingName,
    BuildingUnitID,
    BuildingUnitName: unit,
    UnitName: unit,
    FloorID,
    FloorName,
    RoomID: null,
    RoomName: null,
  }
  return {
    ...place,
    position: problemPlaceInLines(place),
    ProjectPicUrl: store.table(floors).get(FloorID)!.FloorImg,
    ProjectPicTagJson: JSON.stringify([{ left: 30 + (number % 5) * 8, top: 40 }]),
  }
}

function addWatch(
  store: Store,
  site: Site,
  { type, items, targets }: Catalogue,
  plan: Plan,
  number: number,
): StoredStation {
  const { ProID, ProName } = site.project
  const author = byMobile(store, site.supervisors, plan.by)!
  const next = plan.to ? byMobile(store, site.supervisors, plan.to) : undefined
  const start = Date.now() - plan.since * DAY
  const SupervisorLogID = sampleId(`watch ${ProID} ${number}`)
  const judge = (by: Person) => ({ CreaterID: by.ID, CreaterName: by.UserName })
  const entries = items.slice(0, plan.judged).map((item, place): ConstructionEntry => ({
    ...item,
    ...judge(author),
    SupervisorLogConstructionID: sampleId(`${SupervisorLogID} entry ${place}`),
    SupervisorLogID,
    CreateTime: timeWithDashes(start + ((place + 1) * HOUR) / 2),
    IsComplete: place === 3 ? 0 : 1,
    ImgList: null,
    ConstructionDescription: place === 3 ? '局部漏振，已要求补振' : '符合要求',
    Attachment: JSON.stringify(filesOf(number * 6 + place)),
  }))
  const measured = targets.slice(0, plan.measured).map((value, place) => ({
    ...value,
    SupervisorLogCheckDataID: sampleId(`${SupervisorLogID} value ${place}`),
    SupervisorLogID,
  }))
  const isCompleted = plan.status === COMPLETED
  return store.table(stationRecords).put({
    SupervisorLogID,
    ProjectID: ProID,
    place: placeOf(store, site, plan.floor, number),
    end: {
      Status: plan.status,
      IsCompleted: isCompleted ? 1 : 0,
      CompleteTime: isCompleted ? timeWithDashes(start + 6 * HOUR).slice(0, 16) : null,
      HandoverID: next?.ID ?? null,
      HandoverName: next?.UserName ?? null,
      Remark: plan.remark ?? null,
    },
    entries,
    values: measured,
    people: [author.ID, ...(next ? [next.ID] : [])],
    editor: author.ID,
    facts: {
      SupervisorTypeID: type.SupervisorTypeID,
      SupervisorTypeName: type.SupervisorTypeName,
      ProfessionID: type.ProfessionID,
      ProfessionName: type.ProfessionName,
      ProjectID: ProID,
      ProjectName: ProName,
      StartTime: timeWithDashes(start).slice(0, 16),
      ConstructionDescription: judgedItemsProgress(entries, items.length),
      CheckDataDescription: measuredValuesProgress(measured, targets.length),
      ...judge(author),
      CreateTime: timeWithDashes(start + HOUR),
    },
  })
}

const steps: Record<number, Story['steps']> = {
  [RECTIFIED]: [[PROBLEM_STEP.REPLY, 'rectifier', '已补振并修整']],
  [DONE]: [
    [PROBLEM_STEP.REPLY, 'rectifier', '已补振并修整'],
    [PROBLEM_STEP.AGREE, 'retester', '现场复验合格'],
  ],
  [PROBLEM_STATUS.VOID]: [[PROBLEM_STEP.VOID, 'creator', '重复登记']],
}

function addProblem(store: Store, site: Site, watch: StoredStation, status: number, number: number, chance: Chance) {
  const time = parseTime(watch.facts.CreateTime)!
  const story: Story = {
    status,
    due: status === OPEN ? 2 : 4,
    text: '旁站登记问题',
    photo: 'rebar',
    creator: watch.facts.CreaterID === site.supervisors[0]?.ID ? supervisor : colleague,
    steps: steps[status],
  }
  const problem = addStory(store, site, story, 50_000 + number, time, chance, {
    ...(pickStationPlace(watch.place) as object),
    ProblemType: 5,
    CheckBatchID: watch.SupervisorLogID,
    CheckItemID: watch.facts.SupervisorTypeID!,
    CheckItemName: watch.facts.SupervisorTypeName!,
    ProblemSupplement: '局部振捣不密实',
  })
  if ([OPEN, RECTIFIED, UNASSIGNED].some((open) => open === status)) assignProblemTask(store, problem, time)
}

/** Adds station records in every state to the first site. Each supervisor with a sample account has taken one over. */
export function fill(store: Store): void {
  const [site] = sitesOf(store)
  if (!site) return
  const chance = new Chance()
  const catalogue = catalogueOf(store)
  let problems = 0
  plans.forEach((plan, number) => {
    const watch = addWatch(store, site, catalogue, plan, number)
    for (const status of plan.problems ?? []) addProblem(store, site, watch, status, problems++, chance)
  })
}

/** Adds 20,000 station records to the first site. A quarter of them belong to a supervisor with a sample account. */
export function fillMany(store: Store): void {
  const [site] = sitesOf(store)
  const catalogue = catalogueOf(store)
  const other = site?.supervisors.find(
    ({ ID }) => ![supervisor, colleague].some((mobile) => byMobile(store, site.supervisors, mobile)?.ID === ID),
  )
  for (let number = 0; site && number < 20_000; number++) {
    const watch = addWatch(store, site, catalogue, { ...plans[2]!, since: 31 + number / 50 }, 100 + number)
    if (number % 4) store.table(stationRecords).update(watch.SupervisorLogID, { people: [other?.ID ?? ''] })
  }
}

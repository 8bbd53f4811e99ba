import { ACCEPTANCE_STATUS, ACCEPTANCE_LOG_TYPE } from '../../src/services/processAcceptance/rules'
import { type Room, sampleId, NO_ID } from '../company/records'
import { settingParameters, processItems } from '../dictionaries/records'
import { sitePhotoAddress } from '../drawings/photos'
import type { Store } from '../store/store'
import { timeWithSlashes } from '../times'
import { processAcceptances } from '../work/processAcceptances'
import { assignTasks } from '../work/tasks'
import { photographed, subjectOfWork } from './parts/acceptancePhotos'
import { acceptanceModel, hasAcceptance, rowsOf } from './parts/acceptances'
import { byMobile, DAY, HOUR, type Person, type Site, sitesOf } from './parts/sites'

const { WAITING, PASSED, REJECTED, VOID } = ACCEPTANCE_STATUS
const [ENGINEER, SUPERVISOR, BUILDER] = ['13800000001', '13800000002', '13800000003']

interface Story {
  status: number
  /** Hours since the application. */
  since: number
  /** What is accepted: a room, a floor of one unit, or a floor of the whole building. */
  place: 'room' | 'floor' | 'building'
  acceptor: string
  note: string
  /** The first floor that is tried. Without it, the floor follows from the number of the story. */
  from?: string
  answer?: string
}

const stories: Story[] = [
  { status: WAITING, since: 5, place: 'floor', acceptor: ENGINEER, note: '钢筋绑扎完成，保护层垫块已放置', from: '11' },
  { status: WAITING, since: 60, place: 'room', acceptor: SUPERVISOR, note: '第一遍已干透，第二遍涂刷完成' },
  { status: WAITING, since: 24, place: 'floor', acceptor: SUPERVISOR, note: '混凝土已浇筑，覆盖养护中', from: '10' },
  {
    status: REJECTED,
    since: 30,
    place: 'room',
    acceptor: SUPERVISOR,
    note: '已升压至 0.9 MPa，稳压 1 小时',
    from: '3',
    answer: '压力有下降，查明渗漏点后重新试压',
  },
  {
    status: PASSED,
    since: 80,
    place: 'building',
    acceptor: ENGINEER,
    note: '整层线管预埋完成',
    from: '10',
    answer: '同意进入下道工序',
  },
  {
    status: PASSED,
    since: 55,
    place: 'room',
    acceptor: SUPERVISOR,
    note: '已逐块敲击自检',
    from: '1',
    answer: '无空鼓，缝宽一致',
  },
  { status: VOID, since: 100, place: 'floor', acceptor: SUPERVISOR, note: '申请有误', from: '4' },
]

/**
 * The rooms of a site, beginning with the buildings with most units: there a floor can be accepted for one unit or all.
 */
function roomsOf({ rooms }: Site): Readonly<Room>[] {
  const units = new Map<string, Set<string>>()
  for (const { BuildingID, BuildingUnitID } of rooms) {
    units.set(BuildingID, (units.get(BuildingID) ?? new Set()).add(BuildingUnitID))
  }
  const count = (room: Room) => units.get(room.BuildingID)?.size ?? 0
  return [...rooms].sort((one, other) => count(other) - count(one))
}

/** `isFree`: takes the next room or floor that has no acceptance of the process item. */
function addStory(store: Store, site: Site, story: Story, number: number, isFree = false) {
  const applicant = byMobile(store, site.builders, BUILDER)
  const acceptor = byMobile(store, [...site.supervisors, ...site.engineers], story.acceptor)
  const copied = byMobile(store, site.engineers, ENGINEER)
  const type = story.place === 'room' ? 2 : 1
  const items = store.table(processItems).where({ ProcessAcceptanceType: type })
  const item = items[number % items.length]
  const rooms = roomsOf(site)
  const { ProID } = site.project
  const start =
    isFree && story.from ? rooms.findIndex(({ FloorName }) => FloorName === story.from) : (number * 7) % rooms.length
  const unitOf = ({ BuildingUnitID }: Room) => (story.place === 'building' ? NO_ID : BuildingUnitID)
  const isTaken = (room: Room) =>
    hasAcceptance(store, item!, {
      ProID,
      BuildingUnitID: unitOf(room),
      FloorID: room.FloorID,
      RoomID: story.place === 'room' ? room.RoomID : null,
    })
  const room = isFree ? rooms.slice(start).find((each) => !isTaken(each)) : rooms[start]
  if (!applicant || !acceptor || !copied || !item || !room) return
  const ProcessAcceptanceID = sampleId(`open acceptance ${ProID} ${number}`)
  const declared = Date.now() - story.since * HOUR
  const ended = story.status === WAITING ? null : declared + Math.min(story.since / 2, 20) * HOUR
  const hasUnits = room.BuildingUnitID !== NO_ID && story.place !== 'building'
  const where = story.place === 'room' ? room.RoomName : `${room.FloorName}层`
  const { row, log } = rowsOf(ProcessAcceptanceID)
  const entry = (CheckResult: number, person: Person, time: number, Directions: string) =>
    photographed(store, {
      ProcessAcceptanceID,
      item,
      person,
      CreateTime: timeWithSlashes(time),
      photos: 1,
      first: number * 3,
      points: 2,
      CheckResult,
      Directions,
    })
  store.table(processAcceptances).put({
    ProcessAcceptanceID,
    ProID,
    ProcessAcceptanceModel: acceptanceModel({
      ProcessAcceptanceID,
      project: site.project,
      item,
      people: [applicant, acceptor, copied],
      Status: story.status,
      PositionStr: [room.BuildingName, hasUnits && room.UnitName, where].filter(Boolean).join('-'),
      ImgUrl: sitePhotoAddress(subjectOfWork(item.ProcessAcceptanceItemName), number * 3),
      declared: timeWithSlashes(declared),
      ended: ended === null ? null : timeWithSlashes(ended),
    }),
    ProcessAcceptanceAaccountList: [
      { ...row('copied'), AccountID: copied.ID, AccountType: 2 },
      { ...row('acceptor'), AccountID: acceptor.ID, AccountType: 1 },
    ],
    ProcessAcceptanceSiteList: [
      {
        ...row('site'),
        BuildingID: room.BuildingID,
        BuildingName: room.BuildingName,
        BuildingUnitID: hasUnits ? room.BuildingUnitID : NO_ID,
        UnitName: hasUnits ? (room.UnitName ?? null) : null,
        FloorID: room.FloorID,
        FloorName: room.FloorName,
        RoomID: story.place === 'room' ? room.RoomID : null,
        RoomName: story.place === 'room' ? room.RoomName : null,
        IsDeleted: false,
      },
    ],
    ProcessAcceptanceSiteLog: [
      log(ACCEPTANCE_LOG_TYPE.APPLIED, applicant, timeWithSlashes(declared)),
      ...(ended ? [log(story.status, story.status === VOID ? applicant : acceptor, timeWithSlashes(ended))] : []),
    ],
    ProcessAcceptancePointList: [
      ...entry(1, applicant, declared, story.note),
      ...(ended && story.answer ? entry(story.status === PASSED ? 3 : 4, acceptor, ended, story.answer) : []),
    ],
  })
  const next = story.status === WAITING ? acceptor : story.status === REJECTED ? applicant : null
  if (next && declared > Date.now() - 30 * DAY) {
    assignTasks(store, {
      module: 2,
      record: ProcessAcceptanceID,
      place: site.project,
      next: [next.ID],
      code: next === acceptor ? 5 : 6,
      title: next === acceptor ? '申请验收' : '验收不通过',
      text: `${item.ProcessAcceptanceItemName} ${room.BuildingName}`,
      time: ended ?? declared,
    })
  }
}

/** Adds acceptances in every state to the first site. */
export function fill(store: Store): void {
  // The hours that may pass from an application to its decision.
  store.table(settingParameters).put({ ParameterID: sampleId('parameter AB'), Code: 'AB', Value: '36' })
  const [site] = sitesOf(store)
  if (site) stories.forEach((story, number) => addStory(store, site, story, number, true))
}

/** Adds 20,000 acceptances of the last two years to the first site. */
export function fillMany(store: Store): void {
  const [site] = sitesOf(store)
  for (let number = 0; site && number < 20_000; number++) {
    const story = stories[number % stories.length]!
    addStory(store, site, { ...story, since: (number + 1) * 0.87 }, 100 + number)
  }
}

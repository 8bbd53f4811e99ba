import {
  ACCEPTANCE_LOG_TYPE,
  ACCEPTANCE_STATUS,
  ACCEPTANCE_TYPE_BY_ROOM,
} from '../../src/services/processAcceptance/rules'
import { type Room, sampleId, NO_ID } from '../company/records'
import { settingParameters, processItems } from '../dictionaries/records'
import { sitePhotoAddress } from '../drawings/photos'
import type { Store } from '../store/store'
import { DAY, HOUR, timeWithSlashes } from '../times'
import { processAcceptances } from '../work/processAcceptances'
import { assignTasks } from '../work/tasks'
import { photographed, subjectOfWork } from './parts/acceptancePhotos'
import { acceptanceModel, rowsOf } from './parts/acceptances'
import { byMobile, type Person, type Site, sitesOf } from './parts/sites'

const { WAITING, PASSED, REJECTED, VOID } = ACCEPTANCE_STATUS
const [ENGINEER, SUPERVISOR, BUILDER] = ['13800000001', '13800000002', '13800000003']

interface Story {
  status: number
  /** Hours since the application. */
  since: number
  item: string
  /** The room in the first building. An item that is accepted by floor is accepted for the floor of its unit. */
  room: string
  /** The acceptance is for all units of the floor. */
  isWholeFloor?: true
  acceptor: string
  note: string
  answer?: string
}

const stories: Story[] = [
  {
    status: WAITING,
    since: 5,
    item: '剪力墙钢筋绑扎',
    room: '1101',
    acceptor: ENGINEER,
    note: '钢筋绑扎完成，保护层垫块已放置',
  },
  {
    status: WAITING,
    since: 60,
    item: '卫生间防水第二遍',
    room: '204',
    acceptor: SUPERVISOR,
    note: '第一遍已干透，第二遍涂刷完成',
  },
  {
    status: WAITING,
    since: 24,
    item: '混凝土浇筑',
    room: '1001',
    acceptor: SUPERVISOR,
    note: '混凝土已浇筑，覆盖养护中',
  },
  {
    status: REJECTED,
    since: 30,
    item: '给水管试压',
    room: '402',
    acceptor: SUPERVISOR,
    note: '已升压至 0.9 MPa，稳压 1 小时',
    answer: '压力有下降，查明渗漏点后重新试压',
  },
  {
    status: PASSED,
    since: 80,
    item: '线管预埋',
    room: '1001',
    isWholeFloor: true,
    acceptor: ENGINEER,
    note: '整层线管预埋完成',
    answer: '同意进入下道工序',
  },
  {
    status: PASSED,
    since: 55,
    item: '墙砖铺贴',
    room: '101',
    acceptor: SUPERVISOR,
    note: '已逐块敲击自检',
    answer: '无空鼓，缝宽一致',
  },
  { status: VOID, since: 100, item: '排水通球', room: '401', acceptor: SUPERVISOR, note: '申请有误' },
]

function addStory(store: Store, site: Site, story: Story, number: number, room: Readonly<Room>) {
  const applicant = byMobile(store, site.builders, BUILDER)
  const acceptor = byMobile(store, [...site.supervisors, ...site.engineers], story.acceptor)
  const copied = byMobile(store, site.engineers, ENGINEER)
  const [item] = store.table(processItems).where({ ProcessAcceptanceItemName: story.item })
  if (!applicant || !acceptor || !copied || !item) return
  const isByRoom = item.ProcessAcceptanceType === ACCEPTANCE_TYPE_BY_ROOM
  const { ProID } = site.project
  const ProcessAcceptanceID = sampleId(`open acceptance ${ProID} ${number}`)
  const declared = Date.now() - story.since * HOUR
  const ended = story.status === WAITING ? null : declared + Math.min(story.since / 2, 20) * HOUR
  const hasUnits = room.BuildingUnitID !== NO_ID && !story.isWholeFloor
  const where = isByRoom ? room.RoomName : `${room.FloorName}层`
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
        RoomID: isByRoom ? room.RoomID : null,
        RoomName: isByRoom ? room.RoomName : null,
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

/** Adds acceptances in every state to the first building. */
export function fill(store: Store): void {
  // The hours that may pass from an application to its decision.
  store.table(settingParameters).put({ ParameterID: sampleId('parameter AB'), Code: 'AB', Value: '36' })
  const [site] = sitesOf(store)
  stories.forEach((story, number) => {
    const room = site?.rooms.find(({ RoomName }) => RoomName === story.room)
    if (site && room) addStory(store, site, story, number, room)
  })
}

/** Adds 20,000 acceptances of the last two years to the first site. */
export function fillMany(store: Store): void {
  const [site] = sitesOf(store)
  for (let number = 0; site && number < 20_000; number++) {
    const story = { ...stories[number % stories.length]!, since: (number + 1) * 0.87 }
    addStory(store, site, story, 100 + number, site.rooms[(number * 7) % site.rooms.length]!)
  }
}

import { HOUSE_PROBLEM_STATUS, HOUSE_PROBLEM_STEP } from '../../src/services/houseProblems/actions'
import { contractors, sampleId } from '../company/records'
import { type PhotoSubject, sitePhotoAddress } from '../drawings/photos'
import type { Store } from '../store/store'
import { DAY, HOUR, timeWithSlashes } from '../times'
import { customerServiceAgent } from '../work/customerService'
import {
  assignHouseProblemTask,
  type StoredHouseProblem,
  houseProblems,
  houseProblemTrackings,
  STORAGE_PLACEHOLDER,
} from '../work/houseProblems'
import { roomsWithWork } from './parts/growth'
import { byMobile, Chance, endOfDay, type Person, placeOf, type Site, sitesOf } from './parts/sites'

const { OPEN, RECTIFIED, UNASSIGNED, CLOSED, RETURNED, DONE, VOID } = HOUSE_PROBLEM_STATUS
const { CREATE, FEEDBACK, REPLY, AGREE, DISAGREE, RETURN, CLOSE, ASSIGN } = HOUSE_PROBLEM_STEP
const [builder, foreman] = ['13800000003', '13800000004']

interface Story {
  status: number
  text: string
  photo: PhotoSubject
  /** Days until the deadline. */
  due?: number
  /** The rectifier's mobile number. Without it, another person of the main contractor is chosen. */
  person?: string
  /** The steps after the assignment. `isOwn`: a step of the rectifier, not of customer service. */
  steps?: [kind: number, text: string, isOwn?: true][]
  /** The reply hasn't reached customer service. */
  isUnheard?: true
  more?: Partial<StoredHouseProblem>
}

const reply: NonNullable<Story['steps']>[number] = [REPLY, '已修补并重新涂刷，请业主查看', true]

const stories: Story[] = [
  {
    status: OPEN,
    text: '主卧窗台渗水',
    photo: 'leak',
    due: -2,
    person: builder,
    more: { ProblemLevel: '重要', FunctionalArea: '主卧' },
  },
  {
    status: OPEN,
    text: '客厅墙面开裂',
    photo: 'crack',
    due: 4,
    person: builder,
    more: { FunctionalArea: '客厅', ProblemSupplement: '长约1.2米' },
    steps: [reply, [DISAGREE, '裂缝处仍可见色差']],
  },
  { status: OPEN, text: '入户门关闭不严', photo: 'opening', due: 5, person: builder, more: { BuildingID: null } },
  {
    status: OPEN,
    text: '厨房插座无电',
    photo: 'opening',
    due: 2,
    person: foreman,
    steps: [[FEEDBACK, '已联系厂家，明天上门', true]],
  },
  { status: OPEN, text: '阳台地砖空鼓', photo: 'crack' },
  {
    status: RECTIFIED,
    text: '卫生间地漏返味',
    photo: 'leak',
    due: 1,
    person: builder,
    steps: [reply],
    isUnheard: true,
  },
  { status: RECTIFIED, text: '次卧踢脚线脱落', photo: 'crack', due: -1, steps: [reply] },
  { status: UNASSIGNED, text: '外窗玻璃划伤', photo: 'opening' },
  { status: CLOSED, text: '玄关灯不亮', photo: 'opening', due: -5, steps: [[CLOSE, '业主已自行更换']] },
  {
    status: RETURNED,
    text: '空调外机噪声大',
    photo: 'opening',
    due: 3,
    steps: [[RETURN, '空调由业主自购，不属于我单位范围', true]],
  },
  {
    status: DONE,
    text: '厨房台面打胶不齐',
    photo: 'crack',
    due: -4,
    person: builder,
    steps: [reply, [AGREE, '业主已确认']],
  },
  { status: VOID, text: '卧室墙面开裂', photo: 'crack', due: -6, steps: [[HOUSE_PROBLEM_STEP.VOID, '重复登记']] },
]

function addSteps(
  store: Store,
  { HomeCheckProblemID: id, Pics }: StoredHouseProblem,
  story: Story,
  person: Person,
  number: number,
  time: number,
) {
  const assignment: NonNullable<Story['steps']> =
    story.status === UNASSIGNED ? [] : [[ASSIGN, `整改人${person.UserName}`]]
  const steps: NonNullable<Story['steps']> = [[CREATE, story.text], ...assignment, ...(story.steps ?? [])]
  const own = { CreaterName: person.UserName, CompanyLevelOrgName: person.OrgName, AccountHeadImg: '' }
  steps.forEach(([kind, Content, isOwn], index) =>
    store.table(houseProblemTrackings).put({
      HomeProblemTrackingID: sampleId(`${id} ${index}`),
      CheckProblemID: id,
      HomeProblemTrackingType: kind,
      Content,
      Pics: kind === CREATE ? Pics : kind === REPLY ? sitePhotoAddress('mended', number) : '',
      CreateTime: timeWithSlashes(time + index * 4 * HOUR),
      ...(isOwn ? own : customerServiceAgent),
      ...(kind === REPLY && { isReqSuccess: !story.isUnheard }),
    }),
  )
}

function addHomeStory(
  store: Store,
  site: Site,
  story: Story,
  number: number,
  time: number,
  chance: Chance,
): StoredHouseProblem {
  const { ProID } = site.project
  const others = site.builders.filter(({ UserName }) => UserName !== '高建军')
  const person = story.person ? byMobile(store, [...site.builders, ...site.trades], story.person)! : chance.pick(others)
  const [firm] = store.table(contractors).where({ ProID, OrgID: person.OrgID })
  const { BuildingID, BuildingName, BuildingUnitName, FloorName, RoomID, RoomName } = {
    BuildingUnitName: null,
    ...placeOf(chance.pick(roomsWithWork(site, '交付', Date.now()))),
  }
  // Half of the records contain full picture addresses, the others only paths.
  const host = number % 2 ? STORAGE_PLACEHOLDER : ''
  const problem = store.table(houseProblems).put({
    HomeCheckProblemID: sampleId(`home problem ${ProID} ${number}`),
    ProID,
    Status: story.status,
    CheckProblemType: 1 + (number % 4),
    CheckItemName: '房屋质量',
    ProblemDescription: story.text,
    ProblemLevel: '一般',
    BuildingID,
    BuildingName,
    BuildingUnitName,
    FloorName,
    RoomName,
    CreateTime: timeWithSlashes(time),
    Pics: [0, 1].map((index) => host + sitePhotoAddress(story.photo, number + index)).join(),
    ProjectPicUrl: site.rooms.find((room) => room.RoomID === RoomID)?.HouseTypePic,
    ProjectPicTagJson: number % 5 ? JSON.stringify([{ left: 20 + chance.below(60), top: 20 + chance.below(60) }]) : '',
    ...(story.status !== UNASSIGNED && {
      RectificationID: person.ID,
      RectificationOrgID: person.OrgID,
      RectificationName: person.UserName,
      ContractorsID: firm?.ContractorsID,
      ContractorsName: person.OrgName,
      RetestName: customerServiceAgent.CreaterName,
      RectificationDate: story.due === undefined ? null : endOfDay(Date.now() + story.due * DAY),
    }),
    ...story.more,
  })
  addSteps(store, problem, story, person, number, time)
  return problem
}

const siteNamed = (store: Store, name: string) => sitesOf(store).find(({ project }) => project.ProName === name)

/** Adds problems in every state to one project, and to another one 23 problems of which 14 are done. */
export function fill(store: Store): void {
  const chance = new Chance(20260501)
  const site = siteNamed(store, '滨江澜庭')
  stories.forEach((story, number) => {
    if (!site) return
    const time = Date.now() - 3 * DAY - (stories.length - number) * 5 * HOUR
    const problem = addHomeStory(store, site, story, number, time, chance)
    if (problem.Status === OPEN) assignHouseProblemTask(store, problem, time)
  })
  const counted = siteNamed(store, '湖畔中心')
  const done = stories.find(({ status }) => status === DONE)!
  const open = stories.find(({ status, person }) => status === OPEN && !person)!
  for (let number = 0; counted && number < 23; number++) {
    const time = Date.now() - (30 + number) * DAY
    const problem = addHomeStory(
      store,
      counted,
      { ...(number < 14 ? done : open), person: undefined },
      number,
      time,
      chance,
    )
    if (problem.Status === OPEN) assignHouseProblemTask(store, problem, time)
  }
}

/** Adds 20,000 open problems to one project. Only the first thousand have photos of their own. */
export function fillMany(store: Store): void {
  const site = siteNamed(store, '滨江澜庭')
  const chance = new Chance()
  const open = stories.filter(({ status, steps }) => status === OPEN && !steps)
  for (let number = 0; site && number < 20_000; number++) {
    const story = open[number % open.length]!
    const more = { ...story.more, ...(number >= 1000 && { Pics: sitePhotoAddress('crack', 0) }) }
    addHomeStory(store, site, { ...story, more }, 100 + number * 2, Date.now() - (number + 100) * HOUR, chance)
  }
}

import { PROBLEM_STATUS, STEP, type StepKind } from '../../src/services/checkProblems/actions'
import { accounts, contractors, sampleId } from '../company/records'
import { checkItems, commonProblems } from '../dictionaries/records'
import { type PhotoSubject, sitePhoto } from '../drawings/photos'
import type { Store } from '../store/store'
import { dashTime, slashTime } from '../times'
import { checkBatches, type CheckProblem, checkProblems, handOnProblem, problemTrackings } from '../work/checkProblems'
import { Chance, DAY, endOfDay, HOUR, type Person, placeOf, type Site, sitesOf } from './parts/sites'

const { OPEN, RECTIFIED, UNASSIGNED, CLOSED, RETURNED, DONE, VOID } = PROBLEM_STATUS

interface Story {
  status: number
  /** Days until the deadline. */
  due: number
  text: string
  photo: PhotoSubject
  /** Who rectifies and re-inspects, by mobile number; somebody of the site when absent. */
  rectifier?: string
  retester?: string
  level?: string
  /** What was done after the registration. */
  steps?: [kind: StepKind, by: 'creator' | 'rectifier' | 'retester', text: string][]
}

const [engineer, supervisor, builder] = ['13800000001', '13800000002', '13800000003']
const reply: NonNullable<Story['steps']>[number] = [STEP.REPLY, 'rectifier', '已按要求整改完成，请复查']

const stories: Story[] = [
  {
    status: OPEN, due: -2, text: '外墙渗水，窗台下口未做滴水线', photo: 'leak', rectifier: builder, retester: supervisor,
    level: '重要',
  },
  {
    status: OPEN, due: 3, text: '剪力墙根部混凝土蜂窝，局部露筋', photo: 'rebar', rectifier: builder, retester: supervisor,
    steps: [reply, [STEP.DISAGREE, 'retester', '修补不密实，凿除松散混凝土后重新修补']],
  },
  {
    status: OPEN, due: 1, text: '集水井盖板缺失，未设防护', photo: 'opening', level: '重要',
    steps: [[STEP.COMMUNICATE, 'rectifier', '盖板已下单，明天到货，先拉警戒线']],
  },
  {
    status: RECTIFIED, due: 1, text: '厨房地漏高于地面', photo: 'crack', rectifier: builder, retester: engineer,
    steps: [reply],
  },
  { status: RECTIFIED, due: -1, text: '楼梯间墙面抹灰空鼓开裂', photo: 'crack', retester: supervisor, steps: [reply] },
  { status: UNASSIGNED, due: 4, text: '临边防护栏杆缺失', photo: 'opening', level: '重要' },
  { status: UNASSIGNED, due: 6, text: '后浇带两侧模板拆除后未回顶', photo: 'rebar' },
  { status: DONE, due: -3, text: '卫生间墙根返潮', photo: 'leak', steps: [reply, [STEP.AGREE, 'retester', '蓄水 24 小时无渗漏']] },
  { status: CLOSED, due: -6, text: '样板间墙面裂缝', photo: 'crack', steps: [[STEP.CLOSE, 'creator', '样板间已拆除']] },
  { status: RETURNED, due: -4, text: '外架连墙件缺失', photo: 'opening', steps: [[STEP.RETURN, 'rectifier', '不属于我单位施工范围']] },
  { status: VOID, due: -5, text: '顶板渗水', photo: 'leak', steps: [[STEP.VOID, 'creator', '重复登记']] },
]

function personOf(store: Store, people: readonly Person[], chance: Chance, Mobile?: string): Person {
  const wanted = Mobile ? store.table(accounts).where({ Mobile })[0]?.ID : undefined
  return people.find(({ ID }) => ID === wanted) ?? chance.pick(people)
}

/** The people of a problem; one that waits for its assignment has nobody but its author. */
function peopleOf(store: Store, site: Site, story: Story, chance: Chance) {
  const managers = site.engineers.filter(({ OrgID }) => OrgID !== site.project.OrgID)
  const office = site.engineers.filter(({ OrgID }) => OrgID === site.project.OrgID)
  const rectifier = personOf(store, site.builders, chance, story.rectifier)
  const retester = personOf(store, [...site.supervisors, ...office], chance, story.retester ?? supervisor)
  const creator = story.status === UNASSIGNED ? chance.pick(managers) : personOf(store, office, chance, engineer)
  const [firm] = store.table(contractors).where({ ProID: site.project.ProID, OrgID: rectifier.OrgID })
  return { creator, rectifier, retester, firm }
}

type People = ReturnType<typeof peopleOf>

const assigned = ({ rectifier, retester, firm }: People): Partial<CheckProblem> => ({
  ContractorsID: firm?.ContractorsID, ContractorsName: rectifier.OrgName, RectificationID: rectifier.ID,
  RectificationName: rectifier.UserName, RectificationOrgID: rectifier.OrgID, RetestID: retester.ID,
  RetestName: retester.UserName, RetestOrgID: retester.OrgID,
})

function addSteps(
  store: Store, { CheckProblemID }: CheckProblem, story: Story, people: People, time: number, photo: number,
) {
  const steps: NonNullable<Story['steps']> = [[STEP.REGISTER, 'creator', story.text], ...(story.steps ?? [])]
  steps.forEach(([kind, by, Content], index) => {
    const { ID, UserName, OrgName } = people[by]
    const subject = kind === STEP.REGISTER ? story.photo : kind === STEP.REPLY ? 'mended' : null
    store.table(problemTrackings).put({
      ProblemTrackingID: sampleId(`${CheckProblemID} ${index}`), CheckProblemID, ProblemTrackingType: kind, Content,
      CreaterID: ID, CreaterName: UserName, CompanyLevelOrgName: OrgName, AccountHeadImg: '',
      CreateTime: slashTime(time + index * 5 * HOUR),
      images: subject ? [{ FileUrl: sitePhoto(subject, photo), FileType: '.jpg', Number: 0 }] : [],
    })
  })
}

function addStory(store: Store, site: Site, story: Story, number: number, time: number, chance: Chance): CheckProblem {
  const { ProID, ProName, OrgID } = site.project
  const people = peopleOf(store, site, story, chance)
  const place = placeOf(site, chance)
  const { CheckItemID, CheckItemName } = chance.pick(store.table(commonProblems).all())
  const problem = store.table(checkProblems).put({
    CheckProblemID: sampleId(`open problem ${ProID} ${number}`), ProID, ProName, OrgID, ProblemType: 1,
    Status: story.status, IsDirect: story.status !== UNASSIGNED, ...place, CheckItemID, CheckItemName,
    ProblemDescription: story.text,
    CheckProblemType: store.table(checkItems).get(CheckItemID)?.CheckItemType ?? 1, ProblemLevel: story.level ?? '一般',
    ProjectPicUrl: site.rooms.find(({ RoomID }) => RoomID === place.RoomID)?.HouseTypePic,
    ProjectPicTagJson: JSON.stringify([{ left: 20 + chance.below(60), top: 20 + chance.below(60) }]),
    CreaterID: people.creator.ID, CreaterName: people.creator.UserName, CreateTime: slashTime(time),
    RectificationDate: endOfDay(Date.now() + story.due * DAY), ...(story.status !== UNASSIGNED && assigned(people)),
    images: [0, 1].map(Number => ({ FileUrl: sitePhoto(story.photo, number * 2 + Number), FileType: '.jpg', Number })),
  })
  addSteps(store, problem, story, people, time, number * 2)
  return problem
}

function addBatch(store: Store, { project: { ProID, ProName }, engineers, supervisors }: Site) {
  const names = (people: Person[]) => people.map(({ UserName }) => UserName).join()
  const ids = (people: Person[]) => people.map(({ ID }) => ID).join()
  const [principal] = engineers
  store.table(checkBatches).put({
    CheckBatchID: sampleId(`check batch ${ProID}`), CheckBatchName: '月度质量安全检查', ProID, ProName,
    PrimaryContractRangeID: sampleId(`${ProID} section 1`), PrimaryContractRangeName: '一标段',
    PrincipalID: principal?.ID ?? '', PrincipalName: principal?.UserName ?? '', CheckAccountStr: ids(supervisors),
    CheckAccountNameStr: names(supervisors), RectificationDayCount: 7,
    CreateTime: dashTime(Date.now() - 6 * DAY), IsClosed: false,
  })
}

/** What the sites have to do now, and how such problems can end. */
export function fill(store: Store): void {
  const chance = new Chance()
  for (const site of sitesOf(store)) {
    addBatch(store, site)
    stories.forEach((story, number) => {
      const time = Date.now() - (stories.length - number) * 9 * HOUR - DAY
      const problem = addStory(store, site, story, number, time, chance)
      if ([OPEN, RECTIFIED, UNASSIGNED].some(status => status === story.status)) handOnProblem(store, problem, time)
    })
  }
}

/** Twenty thousand more in the first project, from the last two years. */
export function fillMany(store: Store): void {
  const [site] = sitesOf(store)
  const chance = new Chance()
  for (let number = 0; site && number < 20_000; number++) {
    const story = stories[number % stories.length]!
    addStory(store, site, story, 100 + number, Date.now() - (number + 1) * 0.87 * HOUR, chance)
  }
}

import { PROBLEM_STATUS, PROBLEM_STEP } from '../../src/services/checkProblems/actions'
import { sampleId } from '../company/records'
import type { Store } from '../store/store'
import { DAY, HOUR, timeWithDashes } from '../times'
import { checkBatches, assignProblemTask } from '../work/checkProblems'
import { addStory, builder, engineer, type Story, supervisor } from './parts/problems'
import { Chance, type Person, placeOf, type Site, sitesOf } from './parts/sites'

const { OPEN, RECTIFIED, UNASSIGNED, CLOSED, RETURNED, DONE, VOID } = PROBLEM_STATUS

const reply: NonNullable<Story['steps']>[number] = [PROBLEM_STEP.REPLY, 'rectifier', '已按要求整改完成，请复验']

/** The sample problems, oldest first. The newest ones are still open. */
const stories: Story[] = [
  {
    status: CLOSED,
    due: -4,
    text: '样板间墙面裂缝',
    checkItem: ['精装', '乳胶漆'],
    photo: 'crack',
    steps: [[PROBLEM_STEP.CLOSE, 'creator', '样板间已拆除']],
  },
  {
    status: VOID,
    due: -5,
    text: '顶板渗水',
    checkItem: ['土建', '卫生间防水'],
    photo: 'leak',
    steps: [[PROBLEM_STEP.VOID, 'creator', '重复登记']],
  },
  {
    status: RETURNED,
    due: -4,
    text: '外架连墙件缺失',
    checkItem: ['安全', '外架'],
    photo: 'opening',
    steps: [[PROBLEM_STEP.RETURN, 'rectifier', '不属于我单位施工范围']],
  },
  {
    status: DONE,
    due: -3,
    text: '卫生间墙根返潮',
    checkItem: ['土建', '卫生间防水'],
    photo: 'leak',
    steps: [reply, [PROBLEM_STEP.AGREE, 'retester', '蓄水 24 小时无渗漏']],
  },
  {
    status: RECTIFIED,
    due: -1,
    text: '客厅墙面抹灰空鼓开裂',
    checkItem: ['精装', '乳胶漆'],
    photo: 'crack',
    retester: supervisor,
    steps: [reply],
  },
  {
    status: OPEN,
    due: -2,
    text: '外墙渗水，窗台下口未做滴水线',
    checkItem: ['土建', '外窗防水'],
    photo: 'leak',
    rectifier: builder,
    retester: supervisor,
    level: '重要',
  },
  {
    status: RECTIFIED,
    due: 1,
    text: '厨房地漏高于地面',
    checkItem: ['安装', '地漏'],
    photo: 'crack',
    rectifier: builder,
    retester: engineer,
    steps: [reply],
  },
  { status: UNASSIGNED, due: 6, text: '阳台悬挑板模板拆除后未回顶', checkItem: ['土建', '模板拆除'], photo: 'rebar' },
  {
    status: UNASSIGNED,
    due: 4,
    text: '临边防护栏杆缺失',
    checkItem: ['安全', '临边防护'],
    photo: 'opening',
    level: '重要',
  },
  {
    status: OPEN,
    due: 1,
    text: '厨房烟道洞口盖板缺失，未设防护',
    checkItem: ['安全', '洞口防护'],
    photo: 'opening',
    level: '重要',
    steps: [[PROBLEM_STEP.COMMUNICATE, 'rectifier', '盖板已下单，明天到货，先拉警戒线']],
  },
  {
    status: OPEN,
    due: 3,
    text: '剪力墙根部混凝土蜂窝，局部露筋',
    checkItem: ['土建', '外观质量'],
    photo: 'rebar',
    rectifier: builder,
    retester: supervisor,
    steps: [reply, [PROBLEM_STEP.DISAGREE, 'retester', '修补不密实，凿除松散混凝土后重新修补']],
  },
]

function addBatch(store: Store, { project: { ProID, ProName }, engineers, supervisors }: Site) {
  const names = (people: Person[]) => people.map(({ UserName }) => UserName).join()
  const ids = (people: Person[]) => people.map(({ ID }) => ID).join()
  const [principal] = engineers
  store.table(checkBatches).put({
    CheckBatchID: sampleId(`check batch ${ProID}`),
    CheckBatchName: '月度质量安全检查',
    ProID,
    ProName,
    PrimaryContractRangeID: sampleId(`${ProID} section 1`),
    PrimaryContractRangeName: '一标段',
    PrincipalID: principal?.ID ?? '',
    PrincipalName: principal?.UserName ?? '',
    CheckAccountStr: ids(supervisors),
    CheckAccountNameStr: names(supervisors),
    RectificationDayCount: 7,
    CreateTime: timeWithDashes(Date.now() - 6 * DAY),
    IsClosed: false,
  })
}

/** Adds a check batch and problems in every state to each site. */
export function fill(store: Store): void {
  const chance = new Chance()
  for (const site of sitesOf(store)) {
    addBatch(store, site)
    stories.forEach((story, number) => {
      const time = Date.now() - (stories.length - number) * 9 * HOUR - DAY
      const problem = addStory(store, site, story, number, time, chance)
      if ([OPEN, RECTIFIED, UNASSIGNED].some((status) => status === story.status))
        assignProblemTask(store, problem, time)
    })
  }
}

/** Adds 20,000 problems of the last two years to the first site. */
export function fillMany(store: Store): void {
  const [site] = sitesOf(store)
  const chance = new Chance()
  for (let number = 0; site && number < 20_000; number++) {
    const story = stories[number % stories.length]!
    const time = Date.now() - (number + 1) * 0.87 * HOUR
    addStory(store, site, story, 100 + number, time, chance, placeOf(chance.pick(site.rooms)))
  }
}

import { DESIGN_PROBLEM_STATUS } from '../../src/services/designInspection/actions'
import type { DesignBatch } from '../../src/services/designInspection/records'
import { addRegions } from '../company/company'
import type { ProjectPlan } from '../company/plan'
import { OrgType } from '../company/records'
import type { Store } from '../store/store'
import { DAY, HOUR, startOfDay } from '../times'
import { designProblems, assignDesignTask } from '../work/designInspections'
import {
  addDesignBatch,
  addDesignItems,
  addDesignStory,
  addManyDesignItems,
  chanceStatus,
  type DesignStory,
} from './parts/designs'
import { byMobile, Chance, type Person, type Site, sitesOf } from './parts/sites'

const { OPEN, RECTIFIED, CLOSED, UNASSIGNED, VOID } = DESIGN_PROBLEM_STATUS
const GROUP = '澜屿集团'
const [engineer, builder, regionManager, groupManager] = ['13800000001', '13800000003', '13800000005', '13800000006']
const TITLES = ['', '集团设计巡检', '区域设计巡检']

type Choices = ReturnType<typeof addDesignItems>

const projectPlan = (name: string, saleName = ''): ProjectPlan => ({
  name,
  saleName,
  stage: '1',
  sections: 1,
  buildings: 1,
  floors: 3,
  units: 1,
  rooms: 2,
})

/** The people who take part in the inspections of a site. */
function castOf(store: Store, site: Site) {
  const { engineers, inspectors, builders, project } = site
  const managers = engineers.filter(({ OrgID }) => OrgID === project.RegionOrgID)
  const office = engineers.filter(({ OrgID }) => OrgID === project.OrgID)
  return {
    group: byMobile(store, inspectors, groupManager)!,
    region: byMobile(store, managers, regionManager)!,
    engineer: byMobile(store, office, engineer)!,
    builder: byMobile(store, builders, builder)!,
    managers,
    office,
    inspectors,
    builders,
  }
}

type Cast = ReturnType<typeof castOf>

interface Inspection {
  name: string
  /** Days since the inspection took place. */
  age: number
  CheckType: number
  isClosed?: boolean
  template?: string
}

function addInspection(
  store: Store,
  site: Site,
  cast: Cast,
  { name, age, CheckType, ...more }: Inspection,
): DesignBatch {
  const day = new Date(startOfDay(Date.now() - age * DAY) + 12 * HOUR)
  return addDesignBatch(store, site, {
    ...more,
    name,
    age,
    CheckType,
    title: `${site.project.ProName}${day.getFullYear()}年${day.getMonth() + 1}月${TITLES[CheckType]}`,
    principal: CheckType === 1 ? cast.group : cast.region,
    copied: [cast.engineer, cast.group],
    departments: {
      10: ['精装设计部', cast.inspectors],
      2: ['建筑设计部', cast.managers],
      3: ['工程管理部', [...cast.office, ...cast.builders]],
    },
  })
}

/** Leaves out people with sample accounts, so that their to-do lists are not full of old problems. */
const others = (people: readonly Person[], { group, region, engineer: one, builder: other }: Cast) =>
  people.filter(({ ID }) => ![group, region, one, other].some((known) => known.ID === ID))

function addEarlier(store: Store, site: Site, cast: Cast, choices: Choices, chance: Chance): void {
  const all = [...choices.values()].flat()
  const principals = others([...cast.office, ...cast.builders], cast)
  for (let quarter = 0; quarter < 8; quarter++) {
    const age = 40 + quarter * 91 + chance.below(20)
    const batch = addInspection(store, site, cast, {
      name: `design batch ${site.project.ProID} ${quarter}`,
      age,
      CheckType: 1 + (quarter % 2),
      isClosed: quarter > 1,
    })
    for (let number = 5 + chance.below(8); number > 0; number--) {
      const status = chanceStatus(chance, age)
      const time = Date.now() - age * DAY + chance.next() * 6 * HOUR
      // No problem waits for its check: the to-do would go to people with sample accounts.
      const story = { status: status === RECTIFIED ? OPEN : status, isLate: chance.next() < 0.25, days: 7 }
      const problem = addDesignStory(
        store,
        batch,
        {
          ...story,
          creator: chance.pick([...cast.managers, ...cast.inspectors]),
          releaser: cast.region,
          principal: chance.pick(principals),
          choice: chance.pick(all),
        },
        number,
        time,
      )
      if (problem.Status === OPEN) assignDesignTask(store, problem, time)
    }
  }
}

/** Adds a recent inspection whose open problems wait for people with sample accounts. */
function addCurrent(store: Store, site: Site, cast: Cast, choices: Choices): void {
  const batch = addInspection(store, site, cast, { name: 'current design batch', age: 9, CheckType: 2 })
  const all = [...choices.values()].flat()
  const { builder: firm, engineer: office, region, group } = cast
  const stories: [status: number, principal: Person, days?: number, copied?: Person][] = [
    [OPEN, firm, 5, group],
    [OPEN, firm, 12],
    [OPEN, office, 11, group],
    [OPEN, firm],
    [RECTIFIED, firm, 8, office],
    [UNASSIGNED, firm, 14],
    [UNASSIGNED, office, 14],
    [UNASSIGNED, firm, 14, group],
    [CLOSED, firm, 5, group],
    [VOID, office, 7],
  ]
  stories.forEach(([status, principal, days, copied], number) => {
    const time = Date.now() - 9 * DAY + number * HOUR
    const choice = all[number]!
    const problem = addDesignStory(
      store,
      batch,
      { status, creator: region, releaser: region, principal, days, copied, choice },
      number,
      time,
    )
    if (status === OPEN || status === RECTIFIED)
      assignDesignTask(store, problem, time + (status === RECTIFIED ? 6 : 0.2) * DAY)
  })
}

/**
 * Adds an inspection with figures that tests know: of 24 problems 9 are closed, 7 of them in time. One more is void.
 */
function addCounted(store: Store, site: Site, cast: Cast, choices: Choices): void {
  const batch = addInspection(store, site, cast, { name: 'counted design batch', age: 25, CheckType: 1 })
  const [principal] = others(cast.builders, cast)
  const counts: [top: string, settled: number, late: number, open: number][] = [
    ['设计问题', 5, 1, 11],
    ['施工问题', 4, 1, 3],
    ['材料问题', 0, 0, 1],
  ]
  const add = (top: string, number: number, story: Pick<DesignStory, 'status' | 'isLate'>) => {
    const list = choices.get(top)!
    const time = Date.now() - 25 * DAY + number * 60_000
    const problem = addDesignStory(
      store,
      batch,
      {
        ...story,
        creator: cast.group,
        releaser: cast.region,
        principal: principal!,
        days: 10,
        choice: list[number % list.length]!,
      },
      number,
      time,
    )
    if (problem.Status === OPEN) assignDesignTask(store, problem, time)
  }
  let number = 0
  for (const [top, settled, late, open] of counts) {
    for (let index = 0; index < settled; index++) add(top, number++, { status: CLOSED, isLate: index < late })
    for (let index = 0; index < open; index++) add(top, number++, { status: index % 3 === 2 ? UNASSIGNED : OPEN })
  }
  add('设计问题', number, { status: VOID })
}

/** Adds the inspections of two years, a region with a new project, and a disabled region. */
export function fill(store: Store): void {
  addRegions(store, {
    name: GROUP,
    regions: [
      { name: '华南区域', projects: [projectPlan('珠江云璟', '云璟府')] },
      { name: '西北区域（禁用）', projects: [] },
    ],
    firms: [{ name: '岭桥建筑工程有限公司', type: OrgType.mainContractor, projects: ['珠江云璟'] }],
  })
  const choices = addDesignItems(store)
  const chance = new Chance()
  const sites = sitesOf(store)
  for (const [index, site] of sites.entries()) {
    const cast = castOf(store, site)
    addEarlier(store, site, cast, choices, chance)
    if (index === 0) addCurrent(store, site, cast, choices)
    if (index === 1) addCounted(store, site, cast, choices)
  }
}

/** Adds 20,000 problems for one person in four batches, and a region of 200 projects. */
export function fillMany(store: Store): void {
  const [site] = sitesOf(store)
  const cast = castOf(store, site!)
  const [problem] = store.table(designProblems).all()
  const choice = {
    ids: problem!.DesignInspectionCheckItemID!,
    names: problem!.DesignInspectionCheckItemName!,
    text: '吊顶与喷淋点位冲突',
    solution: '调整点位',
    place: '样板房',
  }
  const template = addManyDesignItems(store)
  for (let batch = 0; batch < 4; batch++) {
    const owner = addInspection(store, site!, cast, {
      name: `large design batch ${batch}`,
      age: 1 + batch,
      CheckType: 2,
      template,
    })
    for (let number = 0; number < 5000; number++) {
      addDesignStory(
        store,
        owner,
        {
          status: OPEN,
          creator: cast.region,
          releaser: cast.region,
          principal: cast.builder,
          days: 14,
          choice: { ...choice, text: `${choice.text} ${number}` },
        },
        number,
        Date.now() - (1 + batch) * DAY - number * 10_000,
      )
    }
  }
  const names = Array.from({ length: 200 }, (_, number) => `湾区项目${number + 1}期`)
  addRegions(store, {
    name: GROUP,
    regions: [{ name: '大湾区', projects: names.map((name) => projectPlan(name)) }],
    firms: [{ name: '海峤建设有限公司', type: OrgType.mainContractor, projects: names }],
  })
  const chance = new Chance()
  for (const place of sitesOf(store).filter(({ project }) => names.includes(project.ProName))) {
    const people = castOf(store, place)
    const batch = addInspection(store, place, people, {
      name: `design batch ${place.project.ProID}`,
      age: 5,
      CheckType: 1,
    })
    for (let number = 1 + chance.below(9); number > 0; number--) {
      addDesignStory(
        store,
        batch,
        {
          status: chanceStatus(chance, 60),
          creator: people.group,
          releaser: people.region,
          principal: people.builder,
          days: 4,
          isLate: chance.next() < 0.3,
          choice,
        },
        number,
        Date.now() - 5 * DAY,
      )
    }
  }
}

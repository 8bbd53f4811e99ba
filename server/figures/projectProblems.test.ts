/*
 * Tests the figures about check problems: when a problem is late, and whether counts, tables,
 * charts and lists agree for the same user. One sample company serves all tests. Its problems are
 * removed before each test, which then adds its own, mostly with add. Lateness is tested on
 * markLateProblems directly, and the other figures through requests sent as a certain person.
 */
import { beforeAll, beforeEach, expect, it } from 'vitest'
import { CONTRACTOR, OWNER, SampleCompany, SUPERVISOR } from '../../tests/support/sampleCompany'
import { contractors, projects } from '../company/records'
import { inspectionItems } from '../dictionaries/records'
import { DAY, timeWithSlashes } from '../times'
import { type CheckProblem, checkProblems, problemTrackings } from '../work/checkProblems'
import { inspectionBatches } from '../work/specialInspection'
import { markLateProblems } from './checkProblems'

const MANAGER = '13800000006'
/**
 * These are set in beforeAll, so only hooks and test bodies can use them. The tables of it.each
 * are built earlier and must do with fixed values.
 */
let company: SampleCompany
let ProID: string
let firm: string

beforeAll(async () => {
  company = await SampleCompany.create()
  ProID = company.project.ProID
  firm = company.store.table(contractors).where({ ProID, ContractorsName: '砺石建设工程有限公司' })[0]!.OrgID
})

beforeEach(() =>
  company.store.change(() => {
    // Removes the problems of the sample company too, as the tests expect exact counts.
    const table = company.store.table(checkProblems)
    for (const { CheckProblemID } of table.all()) table.remove(CheckProblemID)
  }),
)

const at = (days: number) => timeWithSlashes(Date.now() + days * DAY)
/**
 * Is not reset between tests. Trackings are not removed with their problems, so a reused ID would
 * give a new problem the rectification of an old one.
 */
let number = 0

/** Adds a problem. `due` and `rectified` are in days from now. */
function add(fields: Partial<CheckProblem> = {}, due = 1, rectified?: number): Readonly<CheckProblem> {
  const { store } = company
  const CheckProblemID = `problem ${++number}`
  return store.change(() => {
    // Compares with undefined so that 0, a rectification right now, also gets a tracking.
    if (rectified !== undefined) {
      store.table(problemTrackings).put({
        ProblemTrackingID: CheckProblemID,
        CheckProblemID,
        ProblemTrackingType: 3,
        images: [],
        CreateTime: at(rectified),
      })
    }
    // The given fields come last and win over the defaults, even when they are undefined. A
    // RectificationDate among them therefore replaces the one made from due.
    return store.table(checkProblems).put({
      CheckProblemID,
      ProID,
      Status: 1,
      ProblemType: 1,
      CheckProblemType: 1,
      CreaterID: company.accountOf(OWNER),
      images: [],
      RectificationDate: at(due),
      CreateTime: timeWithSlashes(),
      ...fields,
    })
  })
}

// The numbers are the status, the deadline and the rectification, the last two in days from now.
// In "rectified late", -2 and -1 mean that the work was done a day after the deadline. A problem
// with status 1 is open again, so its earlier rectification in time no longer helps once the
// deadline has passed.
it.each([
  ['open before its deadline', 1, 1, undefined, false],
  ['open after its deadline', 1, -1, undefined, true],
  ['unassigned after its deadline', 3, -1, undefined, true],
  ['rectified in time', 2, -1, -2, false],
  ['rectified late', 200, -2, -1, true],
  ['rectified in time, but not well enough', 1, -1, -3, true],
  ['closed without a rectification', 8, -1, undefined, false],
  ['agreed to by its author at once', 200, -1, undefined, false],
  ['void', 255, -1, undefined, undefined],
])('a problem that is %s is late: %s', (_, Status, due, rectified, isLate) => {
  // toBe tells undefined from false, so a void problem must not pass as one that is in time.
  expect(markLateProblems(company.store, [add({ Status }, due, rectified)])[0]?.isLate).toBe(isLate)
})

/**
 * Takes the action as "controller/name" and returns only the content of the answer. The wish comes
 * after ProID and can replace it: with ProID undefined, the request is not limited to one project.
 */
const ask = async <Answer>(person: string, action: string, wish: object = {}) => {
  const [controller = '', name = ''] = action.split('/')
  return (await company.sender(controller)<Answer>(person, name, { ProID, ...wish })).PostContent
}
const OVERDUE = { UnRectification: true, IsOutDate: true }

it('each count equals the list that it opens, for the same user', async () => {
  add({}, -1)
  add({ RectificationOrgID: firm }, -1)
  // Reported by the contractor's firm, but another firm must rectify it.
  add({ CreaterID: company.accountOf(CONTRACTOR), RectificationOrgID: 'another' }, -1)
  // Is due tomorrow by default, so it must not appear in any of the overdue counts below.
  add({ RectificationOrgID: firm })
  const total = async (person: string, list: string) =>
    (await ask<{ TotalItems: number }>(person, `CheckProblem/${list}`, OVERDUE)).TotalItems
  // The contractor gets the problem that its firm must rectify and the one it reported itself, but
  // not the first, which has neither link. The supervisor has no link to any of them and gets
  // none.
  for (const [person, count] of [
    [MANAGER, 3],
    [OWNER, 3],
    [SUPERVISOR, 0],
    [CONTRACTOR, 2],
  ] as const) {
    expect(await ask(person, 'CheckProblem/GetCount', OVERDUE)).toBe(count)
    expect(await total(person, 'GetAppAuthPage')).toBe(count)
  }
  // Of the problems that the contractor sees, only the one it reported is assigned to the other
  // firm.
  const ofFirm = { ...OVERDUE, OrgRectificationOrgID: 'another' }
  expect(await ask(CONTRACTOR, 'CheckProblem/GetRectificationOrgCount', ofFirm)).toBe(1)
  expect(await total(CONTRACTOR, 'GetAuthCheckProblemPageList')).toBe(1)
})

it('report tables, chart views and lists cover the same problems, and a row of a contractor leads to its problems', async () => {
  const place = (ProName: string) => company.store.table(projects).where({ ProName })[0]!.ProID
  const own = add({ ContractorsID: 'x', ContractorsName: '甲' })
  // An empty and an undefined contractor must end up in the same row, which is why that row counts
  // 2 below.
  add({ ContractorsID: '' })
  add({ ContractorsID: undefined })
  add({ ProID: place('云栖华府') })
  add({ ProID: place('锦城里') })
  const everywhere = { ProID: undefined }
  const total = (rows: Record<string, unknown>[], field: string) =>
    rows.reduce((sum, row) => sum + Number(row[field]), 0)
  // Each person covers more projects than the one before: three problems in the first project, a
  // fourth in the next and a fifth in the last.
  for (const [person, count] of [
    [OWNER, 3],
    ['13800000005', 4],
    [MANAGER, 5],
  ] as const) {
    expect([
      total(await ask(person, 'CheckProblem/GetRegionCheckProblemStatistics', everywhere), 'CheckProblemCount'),
      total(await ask(person, 'Statistics/GetCheckProblemProjectCount', everywhere), 'ACount'),
      (await ask<{ TotalItems: number }>(person, 'CheckProblem/GetAppAuthPage', everywhere)).TotalItems,
    ]).toEqual([count, count, count])
  }
  const units = await ask<Record<string, string>[]>(OWNER, 'CheckProblem/GetProCheckProblemStatistics', {
    ProjectID: own.ProID,
  })
  // Sends the ContractorsID of each row back as a filter, as opening the row would do. The row for
  // problems without a contractor must therefore carry an ID that the list understands as well.
  // Promise.all keeps the order of the rows.
  const found = await Promise.all(
    units.map(async ({ ContractorsID, ContractorsOrgName }) => [
      ContractorsOrgName,
      (await ask<{ TotalItems: number }>(OWNER, 'CheckProblem/GetAppAuthPage', { ContractorsID })).TotalItems,
    ]),
  )
  expect(found).toEqual([
    ['甲', 1],
    ['甲方/其他单位', 2],
  ])
  expect(units.map((row) => row.CheckProblemCount)).toEqual([1, 2])
})

it.each([
  ['卫生间', 1],
  ['临边', 2],
])('a problem found on %s in a special inspection counts for type %i', async (CheckItemName, CheckProblemType) => {
  const item = company.store.table(inspectionItems).where({ CheckItemName })[0]!
  // Contains no CheckProblemType, so the type in the result must have been derived from the check
  // item.
  const model = {
    ProID,
    ProblemType: 2,
    IsDirect: true,
    CheckItemID: item.InspectionCheckItemID,
    saveLocalTime: CheckItemName,
  }
  await company.sender('CheckProblem')(OWNER, 'BatchCreate', [{ CheckProblemModel: model }])
  expect(await ask(OWNER, 'AppHome/GetCheckProblemStatusCount')).toEqual([{ CheckProblemType, Status: 1, Count: 1 }])
})

it('counts the problems of a project by status, check item, contractor and month', async () => {
  const one = {
    CheckItemID: 'a',
    CheckItemName: '砌体',
    ContractorsID: 'x',
    ContractorsName: '甲',
    RectificationOrgID: firm,
  }
  const other = { CheckItemID: 'b', CheckItemName: '抹灰', ContractorsID: 'y', ContractorsName: '乙' }
  // Was created in the last second of February, and the three below in the first second of March,
  // so a month border that is off by a second would show.
  add({ ...one, CreateTime: '2026/02/28 23:59:59', Status: 200, RectificationDate: '2026/03/05 23:59:59' })
  for (const Status of [1, 2, 255]) add({ ...other, Status, CreateTime: '2026/03/01 00:00:00' }, -1)
  const { store } = company
  const [late] = store.table(checkProblems).where({ CheckItemID: 'a' })
  // Rectifies the February problem on 6 March, after its deadline at the end of 5 March, which
  // makes it late.
  store.change(() =>
    store.table(problemTrackings).put({
      ProblemTrackingID: 'late',
      CheckProblemID: late!.CheckProblemID,
      ProblemTrackingType: 3,
      images: [],
      CreateTime: '2026/03/06 08:00:00',
    }),
  )

  const march = { StartTime: '2026/03/01 00:00:00', EndTime: '2026/03/31 23:59:59' }
  // The February problem lies outside the period. arrayContaining leaves the order of the groups
  // open.
  expect(await ask(OWNER, 'AppHome/GetCheckProblemStatusCount', march)).toEqual(
    expect.arrayContaining([
      { CheckProblemType: 1, Status: 1, Count: 1 },
      { CheckProblemType: 1, Status: 2, Count: 1 },
    ]),
  )
  // Lists the contractor with the most problems first. The void problem is not counted: three were
  // added for this contractor, but ACount is 2.
  expect(await ask(OWNER, 'AppHome/GetCheckProblemContractorsCount', { StartTime: null, EndTime: null })).toMatchObject(
    [
      { ContractorsName: '乙', ACount: 2, BCount: 2, CCount: 1 },
      { ContractorsName: '甲', ACount: 1, BCount: 1, CCount: 0 },
    ],
  )
  expect(await ask(OWNER, 'CheckProblem/GetCheckItemGroup', { CheckProblemType: 1 })).toMatchObject([
    { CheckItemName: '抹灰', Count: 2 },
    { CheckItemName: '砌体', Count: 1 },
  ])
  // Three problems remain without the void one. The open one is past its deadline and the February
  // one was rectified late, which leaves one of three.
  expect(await ask(OWNER, 'CheckProblem/GetRectificationOnTimeRate')).toBeCloseTo(1 / 3)
  const months = { CreateStartTime: '2026-01-01 00:00:00', CreateEndTime: '2026-12-31 23:59:59' }
  // New problems count in the month of their creation and rectified ones in the month of their
  // rectification. The February problem therefore appears in February in one list and in March in
  // the other. Months come newest first, and those without problems have no entry.
  expect(await ask(OWNER, 'CheckProblem/GetMonSC2', months)).toEqual({
    NewList: [
      { Date: '2026-03-01', SC: 2 },
      { Date: '2026-02-01', SC: 1 },
    ],
    ReactList: [{ Date: '2026-03-01', SC: 1 }],
  })
  // Only the February problem is assigned to the contractor's firm, so the others are missing here
  // and in the months below.
  expect(await ask(CONTRACTOR, 'AppHome/GetRectificationOrgCheckProblemStatusCount')).toMatchObject([
    { Status: 200, Count: 1 },
  ])
  expect(await ask(CONTRACTOR, 'CheckProblem/GetRectificationOrgMonSC2', months)).toEqual({
    NewList: [{ Date: '2026-02-01', SC: 1 }],
    ReactList: [{ Date: '2026-03-01', SC: 1 }],
  })
})

it('refuses the figures of projects on which the user does not work', async () => {
  const { ProID: elsewhere } = company.store.table(projects).where({ ProName: '锦城里' })[0]!
  for (const action of ['GetCount', 'GetMonSC2', 'GetRectificationOrgCheckItemGroup']) {
    expect(await company.sender('CheckProblem')(OWNER, action, { ProID: elsewhere })).toMatchObject({
      State: 2,
      Msg: '您不在此项目中',
    })
  }
})

it('problems of special inspections count at the level of their batch, all others as daily work', async () => {
  const { store } = company
  // Copies an existing batch for each level, so that the other fields stay filled in and only the
  // ID and the CheckType differ.
  store.change(() =>
    [1, 2, 3].forEach((CheckType) =>
      store
        .table(inspectionBatches)
        .put({ ...store.table(inspectionBatches).all()[0]!, InspectionBatchID: `level ${CheckType}`, CheckType }),
    ),
  )
  // Level 2 gets two problems and the others one each, so that mixing it up with another level
  // would show in the counts.
  for (const level of [1, 2, 2, 3]) add({ ProblemType: 2, CheckBatchID: `level ${level}` })
  // These carry a batch of level 1 but are not of ProblemType 2. They must count as daily work, so
  // GroupInspectionCount stays 1 and does not become 4.
  for (const ProblemType of [1, 5, 7]) add({ ProblemType, CheckBatchID: 'level 1' })
  const regions = await ask<object[]>(MANAGER, 'CheckProblem/GetRegionCheckProblemStatistics')
  // The counts add up to the total: 1 + 2 + 1 + 3 = 7. Regions without problems still have a row.
  expect(regions).toMatchObject([
    {
      CheckProblemCount: 7,
      GroupInspectionCount: 1,
      RegionInspectionCount: 2,
      ProjectInspectionCount: 1,
      DailyCheckProblemCount: 3,
    },
    { CheckProblemCount: 0 },
    { CheckProblemCount: 0 },
  ])
})

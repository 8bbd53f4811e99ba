/*
 * Checks the answers of chart views against each other and against records in the store. One
 * helper sends a request as a chosen user to the sample company and hands back only the content;
 * another gathers one figure from the views of the group, region, project and firm. The tests
 * share that company and some add records to it, so these read the figures first and compare the
 * growth instead of fixed totals. A new test has to do the same, or its result depends on what ran
 * before.
 */
import { beforeAll, expect, it } from 'vitest'
import { CONTRACTOR, OWNER, SampleCompany, SUPERVISOR } from '../../tests/support/sampleCompany'
import { buildings, floors, organisations, projects } from '../company/records'
import { processItems } from '../dictionaries/records'
import { DAY, timeWithSlashes } from '../times'
import { workerArrivals } from '../work/arrivals'

const MANAGER = '13800000006'
/**
 * The named fields hold text, and any other field counts as a number for the compiler, so that
 * `row[field]` can be added up for any field name. `ProjectID` isn't named here and therefore has
 * the type of a number.
 */
type Row = Record<string, number> &
  Record<'ID' | 'OrgID' | 'RegionOrgID' | 'ProID' | 'ParentProjectID' | 'Date' | 'Name', string>

let company: SampleCompany
let group: string
let region: string
let ProID: string
/**
 * Splits at the last slash, because the path of a controller may contain slashes:
 * "Engineering/FoundationPit/GetLastList" is the action "GetLastList" of
 * "Engineering/FoundationPit". The `State` of the answer is dropped, so a test of a refusal has to
 * use `company.sender` directly.
 */
const ask = async <Answer = Row[]>(who: string, path: string, content: unknown) => {
  const place = path.lastIndexOf('/')
  return (await company.sender(path.slice(0, place))<Answer>(who, path.slice(place + 1), content)).PostContent
}
const sum = (rows: Row[], field: string) => rows.reduce((total, row) => total + row[field]!, 0)
/**
 * `EndTime` is a date without a time of day. The tests expect records that they have just created
 * to be counted, so the period must include the last day.
 */
const today = () => ({
  StartTime: `${timeWithSlashes().slice(0, 10)} 00:00:00`,
  EndTime: timeWithSlashes().slice(0, 10),
})

beforeAll(async () => {
  company = await SampleCompany.create()
  const { project } = company
  ;[group, region, ProID] = [project.TopOrgID, project.RegionOrgID, project.ProID]
})

/**
 * The same count in all chart views of an area: for the group, the region, the project, and the contractor's own work.
 */
async function countsOf(paths: { group: string; region: string; firm: string }, field: string) {
  const [regions, places, own] = await Promise.all([
    ask(MANAGER, paths.group, { AreaOrgID: group, ...today() }),
    ask(MANAGER, paths.region, { AreaOrgID: region, ...today() }),
    ask(CONTRACTOR, paths.firm, { AreaOrgID: region, ...today() }),
  ])
  // Accepts the id of the region in either `OrgID` or `ID`, so that one helper fits views with
  // different field names. The project is found the same way below.
  const here = regions.find((row) => [row.OrgID, row.ID].includes(region))!
  // The projects of a region have to add up to the region's own row. Since this runs on each call,
  // it holds both before and after a change.
  expect(sum(places, field)).toBe(here[field])
  return [
    sum(regions, field),
    here[field],
    places.find((row) => [row.ProID, row.ID].includes(ProID))![field],
    sum(own, field),
  ] as number[]
}

const added = (before: number[], after: number[]) => after.map((count, place) => count - before[place]!)

it('a problem counts in the chart views of its places, firm and check item until it is void', async () => {
  const paths = {
    group: 'Statistics/GetRegionCheckProblemProjectCount',
    region: 'Statistics/GetCheckProblemProjectCount',
    firm: 'Statistics/GetRectificationCheckProblemProjectCount',
  }
  // Adds up all check items, because the problem created below names none. Its `CheckProblemType`
  // has to match the 1 requested here, or these two counts wouldn't change.
  const ring = async (who: string, action: string) =>
    sum(await ask(who, `CheckProblem/${action}`, { CheckProblemType: 1 }), 'Count')
  const counts = async () => [
    ...(await countsOf(paths, 'ACount')),
    await ring(MANAGER, 'GetOrgCheckItemGroup'),
    await ring(CONTRACTOR, 'GetRectificationOrgCheckItemGroup'),
  ]
  const before = await counts()
  const firm = company.store.table(organisations).where({ name: '砺石建设工程有限公司' })[0]!.id
  const [CheckProblemID] = await ask<string[]>(OWNER, 'CheckProblem/BatchCreate', [
    {
      CheckProblemModel: {
        ProID,
        Status: 1,
        CheckProblemType: 1,
        RectificationOrgID: firm,
        RectificationID: company.accountOf(CONTRACTOR),
      },
    },
  ])
  // Four figures by area and two sums by check item, and the single new problem adds one to each.
  // The firm's figures grow too because `RectificationOrgID` names it.
  expect(added(before, await counts())).toEqual([1, 1, 1, 1, 1, 1])
  await ask(OWNER, 'CheckProblem/Invalid', { ProblemTrackingModel: { CheckProblemID, ProblemTrackingType: 6 } })
  expect(await counts()).toEqual(before)
})

it('acceptances count for the firm that applied for them, and points for the firm that measured them', async () => {
  const acceptances = {
    group: 'Statistics/GetRegionProcessAcceptanceTimelyPassRate',
    region: 'Statistics/GetProcessAcceptanceTimelyPassRate',
    firm: 'Statistics/GetCreateOrgProcessAcceptanceTimelyPassRate',
  }
  const before = await countsOf(acceptances, 'BCount')
  const [building] = company.store.table(buildings).where({ ProjectID: ProID })
  const { BuildingID } = building!
  const [item] = company.store
    .table(processItems)
    .all()
    .filter(({ ProcessAcceptanceType }) => ProcessAcceptanceType === 1)
  const { FloorID } = company.store.table(floors).where({ BuildingID }).at(-1)!
  await ask(CONTRACTOR, 'ProcessAcceptance/Create', {
    ProcessAcceptanceModel: {
      ProID,
      ProcessAcceptanceItemID: item!.ProcessAcceptanceItemID,
      PositionStr: '楼',
      AcceptanceAccountStr: company.accountOf(SUPERVISOR),
    },
    ProcessAcceptanceSiteList: [{ BuildingID, FloorID }],
  })
  expect(added(before, await countsOf(acceptances, 'BCount'))).toEqual([1, 1, 1, 1])

  const points = {
    group: 'Statistics/GetMeasureGroupCount',
    region: 'Statistics/GetMeasureGroupProjectCount',
    firm: 'Statistics/GetOrgMeasureGroupProjectCount',
  }
  const measured = await countsOf(points, 'ACount')
  const measure = (who: string, Total: number) =>
    ask(who, 'Measure/Save', {
      MeasureModel: { ProID, BuildingID, FloorID, MeasureItemID: 'new' },
      MeasureDetailList: [{ MeasureItemID: 'part', MeasureItemName: '', Total, Burst: 1 }],
    })
  await measure(CONTRACTOR, 20)
  await measure(SUPERVISOR, 7)
  // The group, region and project get the points of both users, 20 + 7 = 27. The firm's view
  // leaves out those of the supervisor, which makes 20.
  expect(added(measured, await countsOf(points, 'ACount'))).toEqual([27, 27, 27, 20])
})

it('a trend covers almost two years, with months without a leading zero', async () => {
  const rows = await ask(MANAGER, 'Statistics/GetMonMeasureTendencyCount', {})
  expect(rows.length).toBeGreaterThan(20)
  // Matches "2027-3" and "2027-12", but not "2027-03".
  expect(rows.every(({ Date }) => /^\d{4}-[1-9]\d?$/.test(Date))).toBe(true)
  const own = await ask(CONTRACTOR, 'Statistics/GetOrgMonMeasureTendencyCount', { AreaOrgID: region })
  expect(sum(own, 'ACount')).toBeLessThan(sum(rows, 'ACount'))
})

it('chart views contain no regions in which the user does not work, and refuse unknown orders', async () => {
  const elsewhere = company.store.table(projects).where({ ProName: '锦城里' })[0]!.RegionOrgID
  expect(await ask(OWNER, 'Statistics/GetMeasureGroupProjectCount', { AreaOrgID: elsewhere })).toEqual([])
  expect((await ask(OWNER, 'Statistics/GetMeasureGroupCount', { AreaOrgID: group })).map(({ OrgID }) => OrgID)).toEqual(
    [region],
  )
  const types = 'GetMaterialAcceptanceMaterialTypeList'
  expect(await company.sender('MaterialAcceptance')(OWNER, types, { OrderBy: 'MaterialTypeName asc' })).toMatchObject({
    State: 2,
  })
  const rates = (await ask(MANAGER, `MaterialAcceptance/${types}`, { RegionID: region, OrderBy: 'PassRate asc' })).map(
    ({ PassRate }) => PassRate!,
  )
  // `sort` changes the array it is called on, so it gets a copy; otherwise `rates` would be
  // compared with itself.
  expect(rates).toEqual([...rates].sort((one, other) => one - other))
})

it('the planned workers of a trade are the same on every day', async () => {
  const path = 'Antiepidemic/PersonnelRecord/GetPostArrivalSituationList'
  const own = company.store.table(workerArrivals).where({ ProjectID: ProID, Day: 0, WorkTypeName: '木工' })
  // Three rows of one trade each repeat the plan of 24. Added up they would make 72, more than the
  // 68 expected for the whole project below, so a view can't simply sum `PlansCount` over the
  // rows.
  expect(own.map(({ PlansCount, TrueCount }) => [PlansCount, TrueCount])).toEqual([
    [24, 9],
    [24, 8],
    [24, 4],
  ])
  for (const days of [0, 1, 365]) {
    // The constant hides the built-in `Date` in the whole block, even in its own initializer,
    // hence `globalThis`.
    const Date = timeWithSlashes(globalThis.Date.now() - days * DAY).slice(0, 10)
    const regions = await ask(MANAGER, path, { Date })
    const here = regions.find(({ RegionOrgID }) => RegionOrgID === region)!
    const places = await ask(MANAGER, path, { Date, RegionOrgID: region })
    const units = await ask(MANAGER, path, { Date, ProjectID: ProID })
    expect([sum(places, 'PlansCount'), sum(places, 'TrueCount')]).toEqual([here.PlansCount, here.TrueCount])
    expect([places.find((row) => row.ProjectID === (ProID as never))!.PlansCount, units.length]).toEqual([68, 15])
  }
})

it('the newest observations of foundation pits agree with the counts of their states', async () => {
  const rows = await ask(MANAGER, 'Engineering/FoundationPit/GetLastList', { IsDeleted: 0, ProjectRegionOrgID: null })
  // This view answers with a single object instead of a list of rows.
  const counts = await ask<Row>(MANAGER, 'Statistics/GetFoundationPitCount', { RegionOrgID: null })
  const count = (state: number) => rows.filter(({ ObservationState }) => ObservationState === state).length
  expect([count(1), count(2)]).toEqual([counts.BCount, counts.CCount])
})

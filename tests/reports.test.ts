/*
 * Creates one record of each kind through direct requests and expects the phone to show the higher
 * counts on the report tile, in the tables and in the charts. Each run reads the server's numbers
 * first, adds what the new record should change and then walks through the pages with the expected
 * numbers. An Area object holds the names and fields that differ between the kinds, so the same
 * walk serves all four. The manager's phone has its clock a week ahead, and all counts are asked
 * for the week it then calls the last one.
 */
import type { Locator } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { buildings, contractors, floors, organisations, rooms } from '../server/company/records'
import { materialTypes } from '../server/dictionaries/materialTypes'
import { processItems } from '../server/dictionaries/records'
import type { SampleServer } from '../server/start'
import { PhoneUser } from './support/person'
import type { PhoneWindow } from './support/phoneWindow'
import { type RequestSender, signInWithoutPhone } from './support/requests'
import { CONTRACTOR, OWNER, SampleCompany, SUPERVISOR } from './support/sampleCompany'
import { startSite, TestPhone } from './support/site'

const MANAGER = '13800000006'
const REGION = '华东区域'
const BUILDING = '8#楼'
const TEXT = '报表可见的记录'

interface Area {
  /** Title of the tile on the report tab. */
  tile: string
  /**
   * Set where the tile counts something else than the tables. For measurements the tile counts
   * records, the tables count points.
   */
  tileField?: string
  /** Label of the total above the tables. */
  caption: string
  /**
   * Start of the route names, to which followTables adds Group, Area or Project.
   */
  tables: string
  /**
   * Start of the route names, to which followCharts adds Group or Region.
   */
  charts: string
  /** The action that returns the rows of all regions, or of a region's projects. */
  rows: string
  /**
   * Summed over all regions for the group's total, but read from a single row for one region or
   * project.
   */
  field: string
  /** The tables show their numbers divided by this. */
  unit?: number
  /** Tab of the lowest table with the row that leads to the records. */
  tab?: string
  /**
   * Name of the button in the lowest table. It must match exactly.
   */
  row: string
  records: string
}

const problems: Area = {
  tile: '检查问题',
  caption: '检查问题数',
  tables: 'reportCheckProblem',
  charts: 'checkProblem',
  rows: 'CheckProblem/GetRegionCheckProblemStatistics',
  field: 'CheckProblemCount',
  tab: '人员统计',
  row: '周敏',
  records: 'fieldInspection',
}
const acceptances: Area = {
  tile: '工序验收',
  caption: '验收记录',
  tables: 'reportAcceptance',
  charts: 'procedure',
  rows: 'ProcessAcceptance/GetRegionProcessAcceptanceStatistics',
  field: 'TotalCount',
  row: BUILDING,
  records: 'acceptanceIndex',
}
/**
 * The tables show points in units of ten thousand, so the 20 points of a new measurement raise the
 * shown number by 0.002. The quotient is expected as it is, without rounding.
 */
const points: Area = {
  tile: '实测实量',
  tileField: 'ActualRecordCount',
  caption: '实测点（万）',
  tables: 'reportMeasured',
  charts: 'measure',
  rows: 'Measure/GetRegionMeasureCountList',
  field: 'ActualSpotCount',
  unit: 10_000,
  row: BUILDING,
  records: 'onlineFloorSummaryStatistics',
}
const deliveries: Area = {
  tile: '材料验收',
  caption: '验收批次',
  tables: 'reportMaterial',
  charts: 'material',
  rows: 'MaterialAcceptance/GetRegionMaterialAcceptanceStatistics',
  field: 'TotalCount',
  row: '陈立群',
  records: 'materialAcceptanceList',
}

type Row = Record<string, number> & Record<'RegionOrgID' | 'ProID', string>
/**
 * Expected numbers from the top level down. `tile` is kept apart from `group` because the two can
 * count different things.
 */
interface Counts {
  tile: number
  group: number
  region: number
  project: number
}
type Week = Record<'StartTime' | 'EndTime', string>

let server: SampleServer
let company: SampleCompany
let manager: PhoneUser
let contractor: PhoneUser
/**
 * Senders that act for a role without a phone, so that records can be made while the phones show
 * other pages.
 */
let ask: Record<'owner' | 'supervisor' | 'contractor' | 'manager', RequestSender>
/** The last week before today, by the manager's clock. */
let week: Week

/** Sets the phone's clock a week ahead. What happens now is in its last week then, which reports show first. */
async function weekAhead(phone: TestPhone) {
  // An init script runs in each newly loaded document, frames included, before the scripts of the
  // page. The pages already open keep the real clock until the reload below.
  await phone.context.addInitScript(() => {
    const ahead = 7 * 24 * 60 * 60 * 1000
    globalThis.Date = new Proxy(Date, {
      // Only a call without arguments is shifted: `new Date()` lies a week ahead, while `new
      // Date(0)` stays the date it names.
      construct: (Real, values, target) =>
        Reflect.construct(Real, values.length ? values : [Real.now() + ahead], target) as Date,
      get: (Real, key) => (key === 'now' ? () => Real.now() + ahead : (Reflect.get(Real, key) as unknown)),
    })
  })
  await phone.page.reload()
  await phone.inFront('console')
}

beforeAll(async () => {
  server = await startSite()
  const askAs = (number: string) => signInWithoutPhone(server.url, number)
  // Promise.all returns its results in the order of its input. The assignments by position below
  // rely on that, so the lists of numbers must keep their order.
  const [phones, founded, asks] = await Promise.all([
    Promise.all([MANAGER, CONTRACTOR].map((number) => TestPhone.signedIn(server, number))),
    SampleCompany.create(),
    Promise.all([OWNER, SUPERVISOR, CONTRACTOR, MANAGER].map(askAs)),
  ])
  ;[manager, contractor] = phones.map((phone) => new PhoneUser(phone, '')) as [PhoneUser, PhoneUser]
  company = founded
  ask = { owner: asks[0]!, supervisor: asks[1]!, contractor: asks[2]!, manager: asks[3]! }
  // Must come before the week is read, which depends on this clock. The contractor's phone needs
  // no shift, because its charts are checked for the period 全部.
  await weekAhead(manager.phone)
  // Takes the week from the app's own function in the phone, so that the requests and the pages
  // agree on its limits. The locale `sv` writes a local date as 2026-05-01.
  week = await (
    await manager.phone.view('console')
  ).evaluate(() => {
    const { startDate, endDate } = window.NativeUtil.getLastWeek()
    return { StartTime: startDate.toLocaleDateString('sv'), EndTime: endDate.toLocaleDateString('sv') }
  })
})

afterAll(async () => {
  await Promise.all([manager, contractor].map(({ phone }) => phone.close()))
  await server.close()
})

/** Sends a request and expects the server to accept it. */
async function act<Content>(who: RequestSender, action: string, content: unknown) {
  const answer = await who<Content>(action, content)
  // The action and the message are part of the compared value, so that a failure names the request
  // and the server's reason. The check also fails when the message is null or undefined.
  expect([action, answer.State, answer.Msg]).toMatchObject([action, 1, expect.anything()])
  return answer.PostContent
}

const sum = (rows: readonly Row[], field: string) => rows.reduce((total, row) => total + row[field]!, 0)

/** The server's numbers for that week, at each level of the report. */
async function countsOf({ rows, field, tileField = field }: Area): Promise<Counts> {
  const { ProID, RegionOrgID } = company.project
  // The first request has no filter and returns a row for each region, the second one a row for
  // each project of the company's region. The tile and the group have no request of their own:
  // both are sums over the first answer.
  const [regions, places] = await Promise.all(
    [{}, { RegionOrgID }].map((region) => act<Row[]>(ask.manager, rows, { ...week, ...region })),
  )
  return {
    tile: sum(regions!, tileField),
    group: sum(regions!, field),
    region: regions!.find((row) => row.RegionOrgID === RegionOrgID)![field]!,
    project: places!.find((row) => row.ProID === ProID)![field]!,
  }
}

/**
 * One event adds one record to the tile, but may add several units below it. A measurement of 20
 * points gives the tile 1 more and the other three levels 20 more each.
 */
const added = (counts: Counts, count: number): Counts => ({
  tile: counts.tile + 1,
  group: counts.group + count,
  region: counts.region + count,
  project: counts.project + count,
})

/** The server's numbers behind the pages with charts. */
async function chartCounts() {
  const { TopOrgID, RegionOrgID } = company.project
  const ofPlace = (action: string, AreaOrgID: string) =>
    act<Row[]>(ask.manager, `Statistics/${action}`, { ...week, AreaOrgID })
  return Promise.all([
    ofPlace('GetRegionCheckProblemProjectCount', TopOrgID),
    ofPlace('GetCheckProblemProjectCount', RegionOrgID),
    act(ask.manager, 'CheckProblem/GetOrgCheckItemGroup', { CheckProblemType: 1 }),
  ])
}

/**
 * The pattern spans the whole text, so that a count of 9 is not found in 19 or 90. Waiting instead
 * of reading once lets the page finish loading.
 */
const shows = (place: Locator, count: number) => place.filter({ hasText: new RegExp(`^\\s*${count}\\s*$`) }).waitFor()

async function tileOf({ tile: name }: Area, count: number) {
  const tabs = await manager.phone.view('footerNav')
  // Goes to the other tab first, so that the report tab is entered anew after the records have
  // changed.
  for (const tab of ['工作台', '报表']) await tabs.getByRole('button', { name: tab }).click()
  const tile = (await manager.phone.view('report')).getByRole('button', { name })
  await shows(tile.locator('b').first(), count)
  return tile
}

/** The number of open pages with tables of this area. */
const openTables = ({ tables }: Area) =>
  manager.phone.page.evaluate(
    (word) => (window as PhoneWindow).phone.stack.views.filter(({ address }) => address.includes(word)).length,
    tables,
  )

/** Expects the counts in all tables, from the tile down to the records. Then closes all of them with one tap. */
async function followTables(area: Area, counts: Counts) {
  await (await tileOf(area, counts.tile)).click()
  const { unit = 1 } = area
  // The number in the pressed row must come back as the total of the next table. With counts of
  // 50, 30 and 10, the group's table shows 50 in total and 30 for the region, the region's table
  // shows 30 and 10, and the project's table shows 10.
  const levels = [
    ['Group', counts.group, REGION, counts.region],
    ['Area', counts.region, company.project.ProName, counts.project],
  ] as const
  for (const [level, total, name, count] of levels) {
    const table = await manager.page(area.tables + level)
    await shows(table.locator('dl > div').filter({ hasText: area.caption }).locator('dd'), total / unit)
    const row = table.getByRole('row').filter({ has: table.getByText(name, { exact: true }) })
    await shows(row.getByRole('cell').first(), count / unit)
    await row.getByRole('button').click()
  }
  const route = `${area.tables}Project`
  const lowest = await manager.page(route)
  await shows(lowest.locator('dl > div').filter({ hasText: area.caption }).locator('dd'), counts.project / unit)
  // Only the problem report has its row behind a tab.
  if (area.tab) await lowest.getByRole('tab', { name: area.tab }).click()
  await lowest.getByRole('button', { name: area.row, exact: true }).click()
  const records = await manager.page(area.records)
  // A measurement does not carry the text that marks the other records, so for points it is enough
  // that the page opens.
  if (area !== points) await manager.rows(records, TEXT).first().waitFor()
  await manager.goBack(`#/${route}`)
  // The tables of the group, the region and the project are still open beneath each other, which
  // gives the one tap below three pages to close.
  await expect.poll(() => openTables(area)).toBe(3)
  await manager.phone.page.getByRole('button', { name: '关闭报表' }).last().click()
  await expect.poll(() => openTables(area)).toBe(0)
}

/**
 * Where one line encloses another, both contain the name. The inner one comes later in the
 * document, so the last match is the line itself.
 */
const lineOf = (page: Awaited<ReturnType<PhoneUser['page']>>, name: string) =>
  page
    .locator('.line')
    .filter({ has: page.getByText(name, { exact: true }) })
    .last()

/**
 * Opens the group's charts by their address, goes down to the region and checks the same counts as
 * in the tables. The steps back at the end leave both chart pages, so that the next walk can use
 * the tabs again.
 */
async function followCharts({ charts }: Area, counts: Counts) {
  const group = await manager.open(`${charts}Group?orgId=${company.project.TopOrgID}`)
  await shows(group.locator('dd').first(), counts.group)
  await shows(lineOf(group, REGION).locator('b').first(), counts.region)
  await lineOf(group, REGION).click()
  const region = await manager.page(`${charts}Region`)
  await shows(region.locator('dd').first(), counts.region)
  await shows(lineOf(region, company.project.ProName).locator('b').first(), counts.project)
  await manager.goBack(`#/${charts}Group`)
  await manager.phone.goBack()
}

/**
 * Looks up where the new records belong: the last listed floor of the building and the first
 * listed room. These need not lie together, so measureRoom takes the floor from the room instead
 * of using FloorID.
 */
const place = () => {
  const {
    store,
    project: { ProID },
  } = company
  const { BuildingID } = store.table(buildings).where({ ProjectID: ProID, BuildingName: BUILDING })[0]!
  const { FloorID } = store.table(floors).where({ BuildingID }).at(-1)!
  return { ProID, BuildingID, FloorID, room: store.table(rooms).where({ BuildingID })[0]! }
}

async function registerProblem() {
  const firm = company.store.table(organisations).where({ name: '砺石建设工程有限公司' })[0]!.id
  // The action takes a list and answers with a list of ids, here with a single one. The caller
  // needs it to declare the problem invalid later.
  const [id] = await act<string[]>(ask.owner, 'CheckProblem/BatchCreate', [
    {
      CheckProblemModel: {
        ProID: place().ProID,
        Status: 1,
        CheckProblemType: 1,
        ProblemDescription: TEXT,
        RectificationOrgID: firm,
        RectificationID: company.accountOf(CONTRACTOR),
      },
    },
  ])
  return id!
}

/**
 * Sends an acceptance through a refusal, a correction and a second round that passes. The test
 * expects a count of 1 for it, so the refused round must not be counted as well.
 */
async function acceptAtSecond() {
  const { ProID, BuildingID, FloorID } = place()
  const item = company.store
    .table(processItems)
    .all()
    .find(({ ProcessAcceptanceType }) => ProcessAcceptanceType === 1)!
  const wish = {
    ProcessAcceptanceModel: {
      ProID,
      ProcessAcceptanceItemID: item.ProcessAcceptanceItemID,
      PositionStr: TEXT,
      AcceptanceAccountStr: company.accountOf(SUPERVISOR),
    },
    ProcessAcceptanceSiteList: [{ BuildingID, FloorID }],
  }
  const ID = await act<string>(ask.contractor, 'ProcessAcceptance/Create', wish)
  await act(ask.supervisor, 'ProcessAcceptance/ProcessAccepting', { ID, IsPass: false })
  // Repeats the full content with the ID added, so that the same record is changed and no second
  // one is made.
  await act(ask.contractor, 'ProcessAcceptance/Update', { ...wish, ID })
  await act(ask.supervisor, 'ProcessAcceptance/ProcessAccepting', { ID, IsPass: true })
}

/**
 * The Total of 20 in the single detail is the number of points by which the test expects the
 * tables to grow.
 */
async function measureRoom() {
  const {
    ProID,
    room: { BuildingID, FloorID, RoomID },
  } = place()
  await act(ask.contractor, 'Measure/Save', {
    MeasureModel: { ProID, BuildingID, FloorID, RoomID, MeasureItemID: 'new' },
    MeasureDetailList: [{ MeasureItemID: 'part', MeasureItemName: '', Total: 20, Burst: 1 }],
  })
}

async function acceptDelivery() {
  // `accountOf` is taken out of the company and called by itself, so it must work without `this`.
  const {
    store,
    accountOf,
    project: { ProID: ProjectID },
  } = company
  const firm = store
    .table(contractors)
    .where({ ProID: ProjectID })
    .find(({ ContractorsName }) => ContractorsName.startsWith('砺石'))!
  const id = await act<string>(ask.contractor, 'MaterialAcceptance/Create', {
    MaterialAcceptance: {
      ProjectID,
      MaterialTypeID: store.table(materialTypes).where({ MaterialTypeName: '商品混凝土' })[0]!.MaterialTypeID,
      ContractorsID: firm.ContractorsID,
      RecipientID: accountOf(CONTRACTOR),
      SupervisorID: accountOf(SUPERVISOR),
      ConstructionID: accountOf(OWNER),
      PlanDate: '2026-05-01',
      SupplyCategoryType: 2,
      UsePart: TEXT,
    },
    MaterialAcceptanceItemList: [{ MaterialName: '商品混凝土', BrandName: '固岩', EntryNumber: '36' }],
  })
  // The part that all three steps have in common. They run in a fixed order and each is taken by
  // another role: the contractor confirms the arrival, the supervisor the first test, and the
  // owner accepts.
  const step = { MaterialAcceptanceTracking: { MaterialAcceptanceID: id, Content: '' }, MaterialImagesList: [] }
  await act(ask.contractor, 'MaterialAcceptance/ArrivalConfirm', { ...step, MaterialAcceptanceItemList: [] })
  await act(ask.supervisor, 'MaterialAcceptance/FirstTestQualific', { ...step, IsPass: true })
  await act(ask.owner, 'MaterialAcceptance/AcceptancePass', { ...step, IsAcceptance: 1 })
}

/** Expects the contractor's charts to count all points for the group, but only those of his own firm for a region. */
async function followOwnPoints() {
  const { TopOrgID, ProID, ProName, RegionOrgID } = company.project
  const own = await act<Row[]>(ask.contractor, 'Statistics/GetOrgMeasureGroupProjectCount', { AreaOrgID: RegionOrgID })
  const all = await act<Row[]>(ask.contractor, 'Statistics/GetMeasureGroupProjectCount', { AreaOrgID: RegionOrgID })
  // Makes sure that other firms have points in this region too. With equal sums, the checks below
  // could not tell the two ways of counting apart.
  expect(sum(own, 'ACount')).toBeLessThan(sum(all, 'ACount'))

  const group = await contractor.open(`measureGroup?orgId=${TopOrgID}`)
  async function choose(period: string) {
    // Sends the clicks directly: on a busy machine a loading layer could take the taps.
    await group.getByRole('button', { name: /^时间段/ }).dispatchEvent('click')
    await (await contractor.phone.view('UILiber/list')).getByText(period, { exact: true }).dispatchEvent('click')
    // The button carries the chosen period, so this waits until the choice has taken effect before
    // the next one is made.
    await group.getByRole('button', { name: `时间段：${period}` }).waitFor()
  }
  await lineOf(group, REGION).waitFor()
  // Delays the response for the first period. It must not replace the figures of the second one.
  server.faults.add({ action: 'Statistics/GetMeasureGroupCount', times: 1, delay: 1500 })
  await choose('上年')
  await choose('全部')
  // Both sums were asked for without a time span, so the chart can match them only while it shows
  // the period 全部.
  await shows(lineOf(group, REGION).locator('b').first(), sum(all, 'ACount'))
  await lineOf(group, REGION).click()

  const region = await contractor.page('measureRegion')
  // The period chosen on the group's page must carry over to the region's page.
  await region.getByRole('button', { name: '时间段：全部' }).waitFor()
  await shows(region.locator('dd').first(), sum(own, 'ACount'))
  const project = lineOf(region, ProName)
  const parent = region.locator('.line[aria-expanded]').first()
  await shows(project.locator('b').first(), own.find((row) => row.ProID === ProID)!.ACount!)
  // The number of lines before folding is the measure for both steps: fewer after the first click,
  // the same again after the second. The project's line is needed again afterwards, so the parent
  // must end unfolded.
  const count = await region.locator('.line').count()
  await parent.click()
  await expect.poll(() => region.locator('.line').count()).toBeLessThan(count)
  await parent.click()
  await expect.poll(() => region.locator('.line').count()).toBe(count)
  await project.click()
  const portal = await contractor.page('constructionProjectPortal')
  await portal.getByRole('tab', { name: '实测实量', selected: true }).waitFor()
}

async function followProblem() {
  const [before, charts] = await Promise.all([countsOf(problems), chartCounts()])
  const CheckProblemID = await registerProblem()
  await followTables(problems, added(before, 1))
  await followCharts(problems, added(before, 1))
  // Declares the problem invalid, after which the tile, the tables' numbers and the chart numbers
  // must all be back at what they were before it was made.
  await act(ask.owner, 'CheckProblem/Invalid', { ProblemTrackingModel: { CheckProblemID, ProblemTrackingType: 6 } })
  await tileOf(problems, before.tile)
  expect(await Promise.all([countsOf(problems), chartCounts()])).toEqual([before, charts])
}

test('a new problem, acceptance, measurement or delivery is counted in all report tables and charts, which lead to it', async () => {
  // These two can run at once because one uses the manager's phone and the other the contractor's.
  // Both must end before the loop, whose measurement would change the sums that followOwnPoints
  // compares.
  await Promise.all([followProblem(), followOwnPoints()])
  // Runs one kind after the other, since all of them walk through pages on the manager's phone.
  for (const [area, happen, count] of [
    [acceptances, acceptAtSecond, 1],
    [points, measureRoom, 20],
    [deliveries, acceptDelivery, 1],
  ] as const) {
    // The server is asked before the record exists. Asked afterwards, it would already include the
    // record, and the expected counts would be too high.
    const counts = added(await countsOf(area), count)
    await happen()
    await followTables(area, counts)
    await followCharts(area, counts)
  }
})

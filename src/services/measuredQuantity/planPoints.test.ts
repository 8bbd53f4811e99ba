import { shell } from '@shell'
import { beforeEach, expect, test, vi } from 'vitest'
import { buildings, buildingUnits, floors } from '../../../server/company/records'
import { measureChildItems } from '../../../server/dictionaries/records'
import { fillSamples } from '../../../server/samples/fill'
import { Store } from '../../../server/store/store'
import { measuredPoints, measurements } from '../../../server/work/measuredQuantity'
import { memoryDatabase } from '../../../tests/support/memoryDatabase'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { MemoryServer } from '../../../tests/support/memoryServer'
import type { UserRecord } from '@/app/permissions'
import { installRequestLayer, post } from '@/app/request'
import { REQUEST_URL } from '@/config/requestUrl'
import { DBUtils } from '@/db'
import { GetListMeasureItem, SynchronizeFloorList } from '@/services/baseData'
import { NO_ID } from '@/utils/noId'
import { SynchronizeMeasureList } from './copies'
import { readMeasureItems, passRatesByFloor, readBuildingMeasurements } from './localRates'
import { MeasureService } from './measures'
import {
  deleteMeasuredPointDrafts,
  hasMeasuredPointsToSend,
  saveMeasuredPointDrafts,
  type PlanSelection,
  queueMeasurement,
  readMeasurePlan,
  readMeasureSubItems,
  readStoredCounts,
} from './planPoints'
import {
  createCompletePoint,
  type PlanMeasurement,
  type PlanMeasureRecord,
  createPlanMeasureRecord,
  hasTypedCounts,
} from './points'
import { MeasurePointsService } from './pointsService'
import type { LocalMeasure, MeasureRecord } from './records'
import { measuredSubjectOf } from './rules'
import { MeasureStatisticsService } from './statistics'
import { fetchStoredMeasure, withSeenSubItems } from './storedRecord'
import { MEASURE_TABLES } from './tables'

vi.mock('@/config/requestUrl', (original) => {
  Object.assign(shell.settings.endpoints, { MeasurePointsDetailGetList: 'MeasurePointsDetail/GetList' })
  return original()
})

const store = new Store()
await fillSamples(store)
const server = new MemoryServer(store)
installRequestLayer({ returnToLogin: () => Promise.resolve() })

/** A building with two units, in which nothing was measured yet. */
const building = store
  .table(buildings)
  .where({ BuildingName: '7#楼' })
  .find(({ BuildingID }) => store.table(buildingUnits).where({ BuildingID }).length === 2)!
const { BuildingID, BuildingName, ProjectID } = building
const [first, second] = store.table(buildingUnits).where({ BuildingID })
const floor = store
  .table(floors)
  .where({ BuildingID })
  .find(({ ObjIndex }) => ObjIndex === 3)!
let item: Awaited<ReturnType<typeof readMeasureItems>>[number]

beforeEach(async () => {
  memoryPhone.reset()
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  const { Msg } = await post<UserRecord>('login', { PostContent: { UserName: '13800000002', Password: 'site2026' } })
  memoryPhone.storage.set('UserToken', JSON.stringify(Msg))
  await GetListMeasureItem()
  await DBUtils.tableHandle([...store.table(measureChildItems).all()], MEASURE_TABLES.CHILD_ITEMS, 'MeasureChildItemID')
  await SynchronizeFloorList({ ProjectGuidList: [ProjectID] })
  item = (await readMeasureItems()).find(({ MeasureItemName }) => MeasureItemName === '门窗安装')!
})

/** Reads the plan of one unit as a page does when it opens. `measure` returns the measurement with the given points. */
async function openPlan({ BuildingUnitID, UnitName } = first!, subItem = 0) {
  const { FloorID, FloorName } = floor
  const part = { BuildingID, BuildingName, BuildingUnitID, UnitName, FloorID, FloorName, RoomID: NO_ID, RoomName: null }
  const subItems = (await readMeasureSubItems(item.MeasureItemID)).slice(subItem, subItem + 1)
  const selection: PlanSelection = {
    part,
    party: 2,
    measureItemId: item.MeasureItemID,
    subItems: subItems.map(({ MeasureItemID }) => MeasureItemID),
  }
  const plan = await readMeasurePlan(selection, null)
  const measure = (...values: [left: number, ...nums: number[]][]): PlanMeasurement => ({
    part,
    project: { ProID: ProjectID, ProName: '' },
    party: 2,
    item,
    subItems,
    ...plan,
    points: values.map(([left, ...nums]) =>
      createCompletePoint(
        { left, top: 50 },
        plan.childItems.map((child, index) => ({ ...child, num: nums[index]! })),
        null,
      )!,
    ),
  })
  const waits = hasMeasuredPointsToSend(plan.unsent, selection.subItems)
  return { selection, waits, places: plan.points.map(({ left }) => left), measure }
}

test('drafts and sent points appear only on the plan of their own unit, and deleted points stay deleted', async () => {
  let { measure } = await openPlan()
  await saveMeasuredPointDrafts(measure([10, 1, 1], [20, 9, 9]))
  expect([(await openPlan()).places, (await openPlan(second)).places]).toEqual([[10, 20], []])

  const measured = (await openPlan()).measure([10, 1, 1], [20, 9, 9], [30, 0, 0])
  await MeasurePointsService.SaveMeasure(createPlanMeasureRecord(measured, 1))
  await deleteMeasuredPointDrafts(measured)
  const planAfterSending = await openPlan()
  expect([planAfterSending.places, (await openPlan(second)).places]).toEqual([[10, 20, 30], []])

  ;({ measure } = planAfterSending)
  await saveMeasuredPointDrafts(measure([10, 1, 1], [40, 1, 1]))
  expect((await openPlan()).places).toEqual([10, 40])
})

test('a waiting measurement is sent with its points, and the phone then calculates the same rates as the server', async () => {
  const { measure } = await openPlan(second)
  await saveMeasuredPointDrafts(measure([10, 1, 1]))
  const draft = await openPlan(second)
  await queueMeasurement(
    createPlanMeasureRecord(draft.measure([10, -3, 5], [20, 0.05, -0.05], [30, 3.01, 6], [40, 2, 0]), 2),
  )
  expect([draft.waits, (await openPlan(second)).waits, (await openPlan()).waits]).toEqual([false, true, false])
  const progress: number[] = []
  expect(await MeasureService.AllSynchronizeSaveMeasure((percent) => progress.push(percent))).toEqual([
    expect.any(String),
  ])
  expect(progress).toEqual([50, 100])
  expect([
    await DBUtils.sql.select(MEASURE_TABLES.LOCAL),
    await DBUtils.sql.select(MEASURE_TABLES.LOCAL_POINTS),
  ]).toEqual([[], []])

  await SynchronizeMeasureList({ ProjectGuidList: [ProjectID] })
  const { BuildingUnitID } = second!
  const { list } = await MeasureStatisticsService.GetMeasurePassRateFloor({
    BuildingID,
    BuildingUnitID,
    MeasureItemID: item.MeasureItemID,
  })
  const onPhone = passRatesByFloor(await readBuildingMeasurements(BuildingID), item, BuildingUnitID)
  expect(onPhone.map(({ arr }) => arr)).toEqual(list.map(({ arr }) => arr))
  expect(list.find(({ FloorID }) => FloorID === floor.FloorID)!.arr).toEqual([false, '62.50', false])
})

test('a measurement whose response was lost keeps its rates on the phone when it is sent again', async () => {
  const details = async () => {
    const { known } = (await openPlan(second)).measure()
    return DBUtils.sql.select(MEASURE_TABLES.DETAILS, { MeasureID: known.MeasureID })
  }
  await SynchronizeMeasureList({ ProjectGuidList: [ProjectID] })
  // The server's times are whole seconds.
  const queuedAt = Date.now() - 1000
  await queueMeasurement(createPlanMeasureRecord((await openPlan(second)).measure([10, 1, 1], [20, 9, 9]), queuedAt))
  // The first three requests read what the server has.
  server.cut = { request: server.requests + 4, after: true }
  await expect(MeasureService.AllSynchronizeSaveMeasure()).rejects.toThrow()
  await SynchronizeMeasureList({ ProjectGuidList: [ProjectID] })
  const detailsBefore = await details()
  expect(detailsBefore).not.toEqual([])
  await MeasureService.AllSynchronizeSaveMeasure()
  expect(await details()).toEqual(detailsBefore)
})

test('after a waiting measurement was deleted, its points no longer force new ones to wait', async () => {
  await queueMeasurement(createPlanMeasureRecord((await openPlan()).measure([10, 1, 1]), 3))
  await DBUtils.sql.delete(MEASURE_TABLES.LOCAL, { saveLocalTime: 3 })
  expect((await openPlan()).waits).toBe(false)
})

test('points sent from an outdated plan are added to those of other users, and deleted points stay deleted', async () => {
  const [plan, olderPlan, waitingPlan] = [await openPlan(second), await openPlan(second), await openPlan(second)]
  const places = async () => (await openPlan(second)).places.filter((left) => left > 50).sort()
  await MeasurePointsService.SaveMeasure(createPlanMeasureRecord(plan.measure([51, 1, 1]), 5))
  await MeasurePointsService.SaveMeasure(createPlanMeasureRecord(olderPlan.measure([52, 1, 1]), 6))
  await queueMeasurement(createPlanMeasureRecord(waitingPlan.measure([53, 9, 9]), 7))
  await MeasureService.AllSynchronizeSaveMeasure()
  const {
    PostContent: [record],
  } = await post<MeasureRecord['MeasureModel'][]>('MeasureList', {
    PostContent: {
      BuildingID,
      BuildingUnitID: second!.BuildingUnitID,
      FloorID: floor.FloorID,
      MeasureItemID: item.MeasureItemID,
      CheckObj: 2,
    },
  })
  const stored = await MeasureService.GetSingleDetails(record!.MeasureID!)
  const points = store.table(measuredPoints).where({ MeasureID: record!.MeasureID! })
  expect(points.map(({ PointsJson }) => PointsJson.match(/"left":5[123]/g)?.length)).toEqual([3, 3])
  expect(stored.MeasureDetailList[0]).toMatchObject({
    Total: points.reduce((sum, { Total }) => sum + Total, 0),
  })

  expect(await places()).toEqual([51, 52])
  await MeasurePointsService.SaveMeasure(createPlanMeasureRecord((await openPlan(second)).measure([52, 1, 1]), 8))
  expect(await places()).toEqual([52, 53])
})

test('saving an outdated plan changes only the points that its author has changed, and keeps the changes of others', async () => {
  const points = async () =>
    (await openPlan(second)).measure().known.seen.flatMap(({ left, num }) => (left > 60 ? [`${left}: ${num}`] : []))
  const save = async (key: number, measurement: PlanMeasurement) =>
    MeasurePointsService.SaveMeasure(createPlanMeasureRecord(measurement, key))
  await save(9, (await openPlan(second)).measure([61, 1, 1], [62, 1, 1], [63, 1, 1], [64, 1, 1]))
  const [hers, older] = [await openPlan(second), await openPlan(second)]
  await save(10, hers.measure([61, 1, 1], [62, 2, 1], [65, 1, 1]))
  await save(11, older.measure([61, 3, 1], [62, 1, 1], [63, 1, 1], [64, 4, 1], [66, 1, 1]))
  // Point 64 stays: the author of the outdated plan has changed it, although the other user has deleted it.
  expect((await points()).sort()).toEqual(
    ['61: 3', '61: 1', '62: 2', '62: 1', '64: 4', '64: 1', '65: 1', '65: 1', '66: 1', '66: 1'].sort(),
  )
})

test('waiting points are all sent and merged with those of others, even if their child item was deleted meanwhile', async () => {
  const [hers, waiting] = [await openPlan(second), await openPlan(second)]
  await MeasurePointsService.SaveMeasure(createPlanMeasureRecord(hers.measure([71, 1, 99]), 12))
  await queueMeasurement(createPlanMeasureRecord(waiting.measure([72, 1, 99]), 13))
  const [, gone] = waiting.measure().childItems
  await DBUtils.sql.delete(MEASURE_TABLES.CHILD_ITEMS, { MeasureChildItemID: gone!.MeasureChildItemID })
  await MeasureService.AllSynchronizeSaveMeasure()
  const row = store
    .table(measuredPoints)
    .where({ ProjectID })
    .find(
      ({ MeasureChildItemID, BuildingUnitID, FloorID }) =>
        MeasureChildItemID === gone!.MeasureChildItemID &&
        BuildingUnitID === second!.BuildingUnitID &&
        FloorID === floor.FloorID,
    )!
  expect(row.PointsJson).toMatch(/"left":72.*"left":71/)
  expect(row.Burst).toBeGreaterThanOrEqual(2)
})

test('points that wait to be sent stay on the plan, until their author replaces them, also after they were sent', async () => {
  await queueMeasurement(createPlanMeasureRecord((await openPlan(second)).measure([81, 1, 1]), 14))
  const waiting = await openPlan(second)
  expect(waiting.places).toEqual([81])
  await queueMeasurement(createPlanMeasureRecord(waiting.measure([82, 1, 1]), 15))
  const { places: replaced, measure } = await openPlan(second)
  expect(replaced).toEqual([82])
  await saveMeasuredPointDrafts(measure([83, 1, 1]))
  await MeasureService.AllSynchronizeSaveMeasure()
  const rows = store.table(measuredPoints).where({ BuildingUnitID: second!.BuildingUnitID })
  const places = rows.flatMap(({ PointsJson }) => PointsJson.match(/"left":8\d/g) ?? [])
  expect(new Set(places)).toEqual(new Set(['"left":82']))
  await SynchronizeMeasureList({ ProjectGuidList: [ProjectID] })
  expect((await openPlan(second)).places).toEqual([83])
})

test('server and phone both know which counts were typed in, even over earlier points; on the phone, points that wait to be sent replace them', async () => {
  const { selection, measure } = await openPlan()
  const record = createPlanMeasureRecord(measure([91, 1, 1]), 16)
  const areTyped = async () =>
    (await Promise.all([fetchStoredMeasure(record), readStoredCounts(selection)])).map((stored) =>
      hasTypedCounts(stored!, selection.subItems[0]!),
    )
  await MeasurePointsService.SaveMeasure({ ...record, saveLocalTime: 160 })
  expect(await areTyped()).toEqual([false, false])
  const typed = record.MeasureDetailList.map((row) => ({ ...row, Total: 7, Burst: 1 }))
  await MeasureService.SaveMeasure({
    ...record,
    saveLocalTime: 17,
    MeasureDetailList: typed,
    MeasurePointsDetailList: null,
  })
  expect(await areTyped()).toEqual([true, true])
  await queueMeasurement(record)
  expect(await areTyped()).toEqual([true, false])
})

test.each<[string, (record: LocalMeasure) => Promise<unknown>]>([
  ['sent at once', (record) => MeasureService.SaveMeasure(record)],
  [
    'sent by the synchronisation',
    async (record) => {
      await DBUtils.saveRecords(MEASURE_TABLES.LOCAL, 'saveLocalTime', { ...record, missionStatus: 200 })
      await MeasureService.AllSynchronizeSaveMeasure()
    },
  ],
])(
  'typed counts and points of several users, %s, become one record with all that they have entered',
  async (_, send) => {
    const { measure, selection } = await openPlan(second)
    const [, other] = await readMeasureSubItems(item.MeasureItemID)
    const onPlan = createPlanMeasureRecord(measure([95, 1, 1]), Date.now())
    const { MeasureItemID, MeasureItemName } = other!
    const typed = { MeasureItemID, MeasureItemName, Total: 5, Burst: 1, PassRate: 0.8 }
    const counted = (saveLocalTime: string, part: Partial<MeasureRecord>) =>
      ({ ...onPlan, MeasurePointsDetailList: null, saveLocalTime, ...part }) as LocalMeasure
    const photo = { FileUrl: `${Date.now()}.jpg` }
    const MeasureModel = { ...onPlan.MeasureModel, MeasureID: null, Description: '东侧' }
    await send(counted(`${photo.FileUrl} 1`, { MeasureModel, MeasureDetailList: [typed], ImgFileList: [photo] }))
    await send(onPlan)
    await send(counted(`${photo.FileUrl} 2`, { MeasureDetailList: [{ ...typed, Total: 6 }] }))

    const stored = (await fetchStoredMeasure(onPlan))!
    expect(stored).toMatchObject({
      MeasureModel: { Description: '东侧' },
      MeasureDetailList: expect.arrayContaining([
        expect.objectContaining({ MeasureItemID, Total: 6 }),
        expect.objectContaining({ MeasureItemID: selection.subItems[0] }),
      ]) as unknown,
      ImgFileList: expect.arrayContaining([photo]) as unknown,
    })
    const subject = measuredSubjectOf(MeasureModel)
    const ofPlace = store
      .table(measurements)
      .all()
      .filter((each) => measuredSubjectOf(each.MeasureModel) === subject)
    expect(ofPlace).toHaveLength(1)
  },
)

test.each<[string, (record: PlanMeasureRecord) => Promise<unknown>]>([
  ['at once', MeasurePointsService.SaveMeasure],
  [
    'later',
    async (record) => {
      await queueMeasurement(record)
      await MeasureService.AllSynchronizeSaveMeasure()
    },
  ],
])('without an action that returns points, those of each sub-item stay when they are sent %s', async (way, send) => {
  const { MeasurePointsDetailGetList, get } = REQUEST_URL
  delete REQUEST_URL.MeasurePointsDetailGetList
  const addresses = vi
    .spyOn(REQUEST_URL, 'get')
    .mockImplementation((key) => (key === 'MeasurePointsDetailGetList' ? '' : get(key as 'SaveMeasure')))
  const unit = { ...second!, BuildingUnitID: `unit measured ${way}` }
  let key = 100
  /** Changes the points on the plan as a user does, and returns the totals that the server has then. */
  async function save(subItem: number, seen: number[], ...wanted: number[]) {
    const { places, measure, selection } = await openPlan(unit, subItem)
    expect(places).toEqual(seen)
    const measurement = measure(...wanted.map((left): [number, ...number[]] => [left, 1, 1]))
    await saveMeasuredPointDrafts(measurement)
    const record = createPlanMeasureRecord(measurement, key++)
    expect(hasTypedCounts((await fetchStoredMeasure(record)) ?? {}, selection.subItems[0]!)).toBe(false)
    await send({ ...record, seen: withSeenSubItems(null, []) })
    await deleteMeasuredPointDrafts(measurement)
    await SynchronizeMeasureList({ ProjectGuidList: [ProjectID] })
    return (await fetchStoredMeasure(record))!.MeasureDetailList.map(({ Total }) => Total).sort()
  }
  try {
    expect(await save(0, [], 11, 12)).toEqual([4])
    expect(await save(1, [], 21)).toEqual([1, 4])
    expect(await save(0, [11, 12], 12, 13, 14)).toEqual([1, 6])
    expect(await save(0, [12, 13, 14], 12)).toEqual([1, 2])
    expect(await save(1, [21], 21, 22)).toEqual([2, 2])
  } finally {
    addresses.mockRestore()
    Object.assign(REQUEST_URL, { MeasurePointsDetailGetList })
  }
})

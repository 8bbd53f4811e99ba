import { expect, it } from 'vitest'
import type { MeasureRecord } from '../../src/services/measuredQuantity/records'
import { CONTRACTOR, OWNER, SampleCompany, SUPERVISOR } from '../../tests/support/sampleCompany'
import { buildings, buildingUnits, floors, rooms, NO_ID } from '../company/records'
import { measureItems } from '../dictionaries/records'
import { measuredPoints } from './measuredQuantity'
import { calculateScores } from './scores'

const company = await SampleCompany.create()
const {
  store,
  project: { ProID },
} = company
const send = company.sender('Measure')
/** A new building, where nothing has been measured yet. */
const { BuildingID, PrimaryContractRangeID } = store
  .table(buildings)
  .where({ ProjectID: ProID, BuildingName: '7#楼' })[0]!
const units = store
  .table(buildingUnits)
  .where({ BuildingID })
  .map(({ BuildingUnitID }) => BuildingUnitID)

const idOf = (name: string) => store.table(measureItems).where({ MeasureItemName: name })[0]!.MeasureItemID
const floorOf = (FloorName: string) => store.table(floors).where({ BuildingID, FloorName })[0]!.FloorID

const rows = (counts: Record<string, [total: number, burst: number]>) =>
  Object.entries(counts).map(([MeasureItemID, [Total, Burst]]) => ({
    MeasureItemID,
    MeasureItemName: MeasureItemID,
    Total,
    Burst,
  }))

const record = (place: object, counts: Parameters<typeof rows>[0]) => ({
  MeasureModel: { ProID, BuildingID, ...place },
  MeasureDetailList: rows(counts),
})

const counted = ({ MeasureDetailList }: MeasureRecord) =>
  Object.fromEntries(MeasureDetailList.map(({ MeasureItemID, Total, Burst }) => [MeasureItemID, [Total, Burst]]))

it('a record is stored as it is sent, in place of the one with its id; only its points stay until they are replaced', async () => {
  const place = { FloorID: floorOf('7'), BuildingUnitID: units[0], MeasureItemID: idOf('砌筑工程') }
  const save = (content: object) => send<MeasureRecord>(CONTRACTOR, 'Save', content)
  const first = (await save(record(place, { a: [10, 1], b: [10, 2] }))).PostContent
  const { MeasureID } = first.MeasureModel
  expect((await save(record(place, { b: [20, 0] }))).PostContent.MeasureModel.MeasureID).not.toBe(MeasureID)

  const again = { ...place, MeasureID }
  const point = { MeasureID, MeasureItemID: 'a', MeasureChildItemID: 'width', Total: 4, Burst: 3, PointsJson: '[]' }
  const points = () => store.table(measuredPoints).where({ MeasureID: MeasureID! })
  await save({ ...record(again, { a: [4, 3] }), MeasurePointsDetailList: [point] })
  const { ID } = points()[0]!
  await save({ ...record(again, { a: [5, 3] }), MeasurePointsDetailList: [{ ...point, ID, Total: 5 }] })
  const { PostContent } = await save(record(again, { c: [9, 0] }))
  expect([counted(PostContent), points()]).toMatchObject([{ c: [9, 0] }, [{ ID, Total: 5 }]])
})

it('a record without points leaves its floor unmeasured, until points are measured there', async () => {
  const place = { FloorID: floorOf('10'), BuildingUnitID: units[0], MeasureItemID: idOf('砌筑工程') }
  const save = (...count: [number, number]) => send<MeasureRecord>(CONTRACTOR, 'Save', record(place, { a: count }))
  const listed = async () => (await send<unknown[]>(CONTRACTOR, 'List', { FloorID: place.FloorID })).PostContent.length
  const { PostContent } = await save(0, 0)
  expect(await listed()).toBe(0)
  expect((await save(4, 1)).PostContent.MeasureModel.MeasureID).toBe(PostContent.MeasureModel.MeasureID)
  expect(await listed()).toBe(1)
})

it('records without points are left out of lists and figures, and hide no measured ones', async () => {
  const MeasureItemID = idOf('砌筑工程')
  const FloorID = floorOf('6')
  const { RoomID } = store.table(rooms).where({ FloorID, BuildingUnitID: units[0] })[0]!
  const shown = async () => {
    const ask = async (action: string, content: object) => (await send<object[]>(OWNER, action, content)).PostContent
    const { PostContent: work } = await company.sender('Statistics')<{ MeasureRecordNum: number }[]>(
      OWNER,
      'GetStaffWorkloadCount',
      { ProID, OrgType: [3], StartTime: null, EndTime: null },
    )
    return {
      list: (await ask('List', { ProID })).length,
      report: await ask('GetMeasureCount', { ProjectID: ProID }),
      floors: work.reduce((sum, { MeasureRecordNum }) => sum + MeasureRecordNum, 0),
      room: await ask('GetMeasurePassRateChildListRoom', { RoomID }),
      buildings: await ask('GetMeasurePassRateBuildingNew', { ProjectID: ProID, MeasureItemID }),
      points: calculateScores(store, company.project.TopOrgID).length,
    }
  }
  const inRoom = { FloorID, RoomID, BuildingUnitID: units[0], MeasureItemID }
  await send(SUPERVISOR, 'Save', record(inRoom, { a: [10, 1], b: [0, 0] }))
  await send(OWNER, 'Save', record({ FloorID, BuildingUnitID: NO_ID, MeasureItemID }, { a: [10, 5] }))
  const before = await shown()
  expect(before.report).toMatchObject({ ActualRecordCount: before.list })
  expect(before.room).toMatchObject([{ ChildID: 'a', SumTatal: 10 }])
  await send(OWNER, 'Save', record(inRoom, { a: [0, 0] }))
  for (const BuildingUnitID of units) await send(OWNER, 'Save', record({ FloorID, BuildingUnitID, MeasureItemID }, {}))
  expect(await shown()).toEqual(before)
})

it('a record that is sent again after a lost response replaces its first version', async () => {
  const place = { FloorID: floorOf('8'), BuildingUnitID: units[0], MeasureItemID: idOf('砌筑工程') }
  await send(CONTRACTOR, 'Save', record(place, { a: [10, 1], b: [10, 2] }), 'draft')
  const { PostContent } = await send<MeasureRecord>(CONTRACTOR, 'Save', record(place, { a: [12, 1] }), 'draft')
  expect(counted(PostContent)).toEqual({ a: [12, 1] })
})

it.each([
  ['for another party', () => record({ CheckObj: 3 }, { a: [1, 0] })],
  ['with more points out of tolerance than measured', () => record({}, { a: [1, 2] })],
  ['with negative counts', () => record({}, { a: [-1, -2] })],
  ['for a building elsewhere', () => record({ BuildingID: 'elsewhere' }, { a: [1, 0] })],
])('a measurement %s is refused', async (_name, make) => {
  expect(await send(CONTRACTOR, 'Save', make())).toMatchObject({ State: 2 })
})

interface RateRow {
  FloorID: string
  BuildingUnitID: string
  CheckObj: number
  PassRate: number
}

it('the pass rate of a floor covers all points in its rooms, and a floor without points has none', async () => {
  const FloorID = floorOf('7')
  const MeasureItemID = idOf('抹灰工程')
  const [one, other] = store.table(rooms).where({ FloorID, BuildingUnitID: units[1] })
  const save = (party: string, RoomID: string, total: number, burst: number) =>
    send(party, 'Save', record({ FloorID, RoomID, BuildingUnitID: units[1], MeasureItemID }, { a: [total, burst] }))
  await save(SUPERVISOR, one!.RoomID, 45, 2)
  await save(SUPERVISOR, other!.RoomID, 15, 4)
  await save(OWNER, one!.RoomID, 0, 0)
  const rates = async (BuildingUnitID: string) =>
    (await send<RateRow[]>(OWNER, 'GetMeasurePassRateFloor', { BuildingID, MeasureItemID, BuildingUnitID })).PostContent
  expect(await rates(units[1]!)).toEqual([{ FloorID, BuildingUnitID: units[1], CheckObj: 2, PassRate: 0.9 }])
  expect(await rates(units[0]!)).toEqual([])
})

it('a unit has the pass rate of its own record, or else that of the whole building', async () => {
  const FloorID = floorOf('9')
  const MeasureItemID = idOf('混凝土结构')
  const save = (BuildingUnitID: string, total: number, burst: number) =>
    send(SUPERVISOR, 'Save', record({ FloorID, BuildingUnitID, MeasureItemID }, { a: [total, burst] }))
  const building = async () =>
    (
      await send<(RateRow & { BuildingID: string })[]>(OWNER, 'GetMeasurePassRateBuildingNew', {
        ProjectID: ProID,
        MeasureItemID,
      })
    ).PostContent.filter((row) => row.BuildingID === BuildingID).map(({ PassRate }) => PassRate)
  await save(NO_ID, 10, 5)
  await save(units[0]!, 30, 0)
  // The other unit has no record of its own, so that of the whole building counts for it.
  expect(await building()).toEqual([35 / 40])
  await save(units[1]!, 10, 1)
  expect(await building()).toEqual([39 / 40])
  const { PostContent } = await send<RateRow[]>(OWNER, 'GetMeasurePassRateFloor', {
    BuildingID,
    MeasureItemID,
    BuildingUnitID: units[1],
  })
  expect(PostContent.map(({ BuildingUnitID, PassRate }) => [BuildingUnitID, PassRate])).toEqual([
    [units[1], 0.9],
    [NO_ID, 0.5],
  ])
  const section = async () =>
    (await send<object[]>(OWNER, 'GetMeasurePassRate', { PrimaryContractRangeID })).PostContent
  const rates = await section()
  // Both units have records of their own now, so that of the whole building changes nothing.
  await save(NO_ID, 10, 10)
  expect(await section()).toEqual(rates)
})

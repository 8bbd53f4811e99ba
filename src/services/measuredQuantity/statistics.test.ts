import { expect, it, test } from 'vitest'
import '../../../tests/support/memoryPhone'
import { http } from '@/app/request'
import { NO_ID } from '@/utils/noId'
import { MeasureListService } from './lists'
import { MeasureStatisticsService, contractorPassRateTrend } from './statistics'

function answer(PostContent: object | null, Callback: object[] | null) {
  http.defaults.adapter = (config) =>
    Promise.resolve({ data: { State: 1, PostContent, Callback }, status: 200, statusText: '', headers: {}, config })
}

const of = { BuildingID: 'b', MeasureItemID: 'i', BuildingUnitID: 'u', FloorID: 'f' }

test('a floor has the rate of its unit rather than of the whole building, and false for a party without one', async () => {
  answer(
    [
      { FloorID: '5', CheckObj: 3, PassRate: 0.5, BuildingUnitID: NO_ID },
      { FloorID: '5', CheckObj: 3, PassRate: 0.9512, BuildingUnitID: 'u' },
      { FloorID: '5', CheckObj: 1, PassRate: 0, BuildingUnitID: NO_ID },
    ],
    [{ FloorID: '6' }, { FloorID: '5' }],
  )
  const { list } = await MeasureStatisticsService.GetMeasurePassRateFloor(of)
  expect(list).toEqual([
    { FloorID: '6', arr: [false, false, false] },
    { FloorID: '5', arr: ['0.00', false, '95.12'] },
  ])
})

test('rooms are sorted by number, and named with their pass rate if they have one', async () => {
  answer(
    [
      { RoomID: 'b', CheckObj: 1, PassRate: 0.5 },
      { RoomID: 'b', CheckObj: 2, PassRate: 1 },
    ],
    [
      { RoomID: 'a', RoomName: '1001' },
      { RoomID: 'b', RoomName: '901' },
    ],
  )
  const rooms = await MeasureStatisticsService.GetMeasurePassRateRoom(of)
  expect(rooms.map(({ PassRate }) => PassRate)).toEqual(['901(100.00%)', '1001'])
})

it.each([
  ['100.00', '95.00', 'up'],
  ['9.00', '10.00', 'down'],
  ['95.00', '95.00', 'same'],
  [false, '95.00', undefined],
  ['95.00', false, undefined],
] as const)('a rate of %s after one of %s has the trend %s', (now, above, trend) => {
  expect(contractorPassRateTrend({ arr: [now] }, { arr: [above] })).toBe(trend)
  expect(contractorPassRateTrend({ arr: [now] })).toBeUndefined()
})

test('deleted records and those that do not match the filter are left out, even if the server returns them', async () => {
  const present = { ...of, MeasureID: 'present' }
  answer([{ ...present, IsDeleted: true }, { ...present, MeasureItemID: 'other' }, present], null)
  expect(await MeasureStatisticsService.MeasureList(of)).toEqual([present])
  // For a building without units, one side writes an id of zeros and the other none.
  answer([{ ...present, BuildingUnitID: null }], null)
  expect(await MeasureStatisticsService.MeasureList({ ...of, BuildingUnitID: NO_ID })).toHaveLength(1)
  answer({ Items: [{ ...present, IsDeleted: true }, present], TotalItems: 2 }, null)
  expect(await MeasureListService.MeasureGetPageList({ PostContent: {}, PageNumber: 1, PageSize: 10 })).toMatchObject({
    Items: [present],
  })
})

test('a response without lists, as if nothing was measured, gives empty lists', async () => {
  answer(null, null)
  const { GetListMeasureItem, GetMeasurePassRateBuilding, MeasureList } = MeasureStatisticsService
  const asked = [
    GetListMeasureItem(),
    MeasureList(of),
    GetMeasurePassRateBuilding({ ...of, ProjectID: 'p', PrimaryContractRangeID: null }),
  ]
  expect(await Promise.all(asked)).toEqual([[], [], []])
})

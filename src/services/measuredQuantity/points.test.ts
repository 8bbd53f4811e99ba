import { expect, it, test } from 'vitest'
import { NO_ID } from '@/utils/noId'
import {
  createCompletePoint,
  countPointValues,
  createPointRows,
  type KeypadKey,
  combineValuesIntoPoints,
  type PlanMeasurement,
  MEASURED_POINT_STATUS,
  createPlanMeasureRecord,
  valueAfterKeypadKey,
} from './points'

it.each<[string, (KeypadKey | string)[], unknown]>([
  ['digits', [0, 1, 2, 0], '120'],
  ['a small value below zero', ['.', 0, 5, '-'], '-0.05'],
  ['a second sign and a second point', [1, '.', '.', 5, '-', '-'], '-1.5'],
  ['no sign before nothing', ['-', 0, '-'], '0'],
  ['one digit deleted', [7, 'delete'], 0],
  ['a digit deleted behind a sign', [5, '-', 'delete'], 0],
  ['a digit after a deleted one', [1, 2, 'delete', 5], '15'],
  ['a digit deleted behind the point', [1, 2, '.', 5, 'delete', 7], '12.7'],
  ['cleared', [1, 'clear'], ''],
  ['confirmed', [3, '.', 'done'], 3],
  ['nothing confirmed', ['done'], ''],
])('the keypad types %s', (_, keys, value) => {
  expect(keys.reduce<string | number>((before, key) => valueAfterKeypadKey(before, key as KeypadKey), '')).toBe(value)
})

const childItem = (id: string, LowerLimit: number, UpperLimit: number, MeasureItemID = 'wall') => ({
  MeasureChildItemID: id,
  MeasureChildItemName: id,
  MeasureItemID,
  MeasureItemName: MeasureItemID,
  LowerLimit,
  UpperLimit,
  ComparisonMethod: 1,
})
const left = childItem('left', -3, 3)
const right = childItem('right', 0, 5)
const point = (place: number, ...nums: (string | number)[]) =>
  createCompletePoint(
    { left: place, top: 50 },
    [left, right].map((item, index) => ({ ...item, num: nums[index]! })),
    1,
  )!

const known = {
  MeasureID: null,
  detailIds: new Map(),
  pointIds: new Map(),
  draftKeys: new Map([
    ['left', 'k1'],
    ['right', 'k2'],
  ]),
  seen: [],
}
const measurement: PlanMeasurement = {
  part: {
    BuildingID: 'b',
    BuildingName: '3#楼',
    BuildingUnitID: NO_ID,
    FloorID: 'f',
    FloorName: '5',
    RoomID: NO_ID,
    RoomName: null,
  },
  project: { ProID: 'p', ProName: '一期' },
  party: 2,
  item: { MeasureItemID: 'masonry', MeasureItemName: '砌筑工程' },
  subItems: [{ MeasureItemID: 'wall', MeasureItemName: '墙' }],
  childItems: [left, right],
  known,
  points: [point(10, -3, 5), point(20, '0.05', '-0.05'), point(30, 3.01, 6), point(40, 2, 0)],
}

test('values equal to a limit are within tolerance; a value beyond it marks its point and lowers the pass rate', () => {
  const { points } = measurement
  expect(points.map(({ Status }) => Status)).toEqual([
    MEASURED_POINT_STATUS.GOOD,
    MEASURED_POINT_STATUS.BURST,
    MEASURED_POINT_STATUS.BURST,
    MEASURED_POINT_STATUS.GOOD,
  ])
  expect(countPointValues(points)).toEqual({ Total: 8, Burst: 3 })
  const { MeasureModel, MeasureDetailList, MeasurePointsDetailList } = createPlanMeasureRecord(measurement, 1)
  expect(MeasureModel).toMatchObject({ MeasureID: null, PassRate: 0.625, CheckObj: 2 })
  expect(MeasureDetailList).toEqual([
    { MeasureItemID: 'wall', MeasureItemName: '墙', Total: 8, Burst: 3, PassRate: 0.625 },
  ])
  expect(MeasurePointsDetailList).toMatchObject([
    { Total: 4, Burst: 1, Average: (-3 + 0.05 + 3.01 + 2) / 4, mainID: 1, missionStatus: 200, saveLocalTime: 'k1' },
    { Total: 4, Burst: 2, Average: (5 - 0.05 + 6) / 4, saveLocalTime: 'k2' },
  ])
})

test('a sub-item without values has no pass rate, and neither has its record', () => {
  const subItems = [...measurement.subItems, { MeasureItemID: 'floor', MeasureItemName: '地面' }]
  const flat = childItem('flat', 0, 8, 'floor')
  const { MeasureModel, MeasureDetailList, MeasurePointsDetailList } = createPlanMeasureRecord(
    { ...measurement, subItems, childItems: [left, right, flat] },
    1,
  )
  expect(MeasureModel.PassRate).toBeNull()
  expect(MeasureDetailList[1]).toMatchObject({ Total: 0, Burst: 0, PassRate: null })
  expect(MeasurePointsDetailList[2]).toMatchObject({
    MeasureItemID: 'floor',
    PointsJson: '[]',
    Total: 0,
    Average: null,
  })
})

test('stored points are read back unchanged, each at its own place', () => {
  const points = [
    { ...point(10, 1, 6), top: 20 },
    { ...point(20, 2, 1), top: 10 },
  ]
  const stored = createPointRows({ ...measurement, points }).flatMap(({ PointsJson }) => JSON.parse(PointsJson))
  expect(combineValuesIntoPoints(stored, measurement.childItems)).toEqual(points)
  // Without the value that is out of tolerance, the point is good.
  expect(combineValuesIntoPoints(stored, [left]).map(({ Status }) => Status)).toEqual([
    MEASURED_POINT_STATUS.GOOD,
    MEASURED_POINT_STATUS.GOOD,
  ])
})

test('a point that needs only one value is complete with any of them, and empty values are not counted', () => {
  const values = [
    { ...left, num: '' },
    { ...right, num: 7 },
  ]
  const single = createCompletePoint({ left: 1, top: 1 }, values, 2)!
  expect(single.Status).toBe(MEASURED_POINT_STATUS.BURST)
  expect(countPointValues([single])).toEqual({ Total: 1, Burst: 1 })
  expect(createCompletePoint({ left: 1, top: 1 }, values, 1)).toBeNull()
})

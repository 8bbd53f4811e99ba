import { expect, it } from 'vitest'
import { measuredPassRateText } from '.'
import { groupRoomsByFloor, getStaus, groupByMeasureItem, type MeasuredChild, type RoomProblemCounts } from './rules'

const NAMES = ['white', 'red', 'orange', 'green']

it.each([
  [0, 0, 0, 'white'],
  [0, 0, 9, 'white'],
  [0, 0, 12, 'green'],
  [0, 2, 15, 'orange'],
  [1, 4, 15, 'red'],
])(
  'a room with %d to rectify, %d to retest and %d done is %s',
  (ToBeRectifiedCount, PendingRetestCount, PassCount, colour) => {
    expect(NAMES[getStaus({ ToBeRectifiedCount, PendingRetestCount, PassCount }, 12)]).toBe(colour)
  },
)

it('a room gets the same colour if the server sends the counts as text', () => {
  const room = { ToBeRectifiedCount: '0', PendingRetestCount: '2', PassCount: '0' } as unknown as RoomProblemCounts
  expect(NAMES[getStaus(room, 12)]).toBe('orange')
})

it('without a threshold a room is green after one passed problem, and white without any', () => {
  const room = { ToBeRectifiedCount: 0, PendingRetestCount: 0 }
  expect([1, 0].map((PassCount) => NAMES[getStaus({ ...room, PassCount }, 0)])).toEqual(['green', 'white'])
})

it('sorts floors and their rooms, whatever their order in the response', () => {
  const room = (FloorID: string, ObjIndex: number) => ({ FloorID, FloorName: FloorID, ObjIndex })
  const floors = groupRoomsByFloor([room('2', 202), room('1', 102), room('2', 201), room('1', 101)])
  expect(floors.map(({ FloorName, arr }) => [FloorName, ...arr.map(({ ObjIndex }) => ObjIndex)])).toEqual([
    ['1', 101, 102],
    ['2', 201, 202],
  ])
})

it('the pass rate of a measure item covers the points of all its parts', () => {
  const row = (ChildID: string, SumBurst?: number, SumTatal?: number) =>
    ({
      MeasureItemID: '平整度',
      MeasureItemName: '平整度',
      CheckObj: 3,
      ChildID,
      ChildName: ChildID,
      SumBurst,
      SumTatal,
    }) as MeasuredChild
  const [group] = groupByMeasureItem([row('墙面', 3, 30), row('地面', 4, 10), row('门洞', undefined, 10)])
  expect([...group!.children, group!, row('顶棚')].map(measuredPassRateText)).toEqual([
    '90.00%',
    '60.00%',
    '100.00%',
    '86.00%',
    '0%',
  ])
})

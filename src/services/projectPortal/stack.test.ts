import { describe, expect, it, test } from 'vitest'
import { NO_ID } from '@/utils/noId'
import {
  buildingLabel,
  buildingDiagramFloors,
  highestAcceptedFloorText,
  createFloorMarks,
  type SiteStatusRow,
} from './stack'

/** The ids of all floors, topmost first: "18" … "1". */
const idsTo = (height: number) => Array.from({ length: height }, (_, index) => String(height - index))
const accepted = (...floors: number[]) => floors.map((ObjIndex) => ({ FloorID: String(ObjIndex), ObjIndex }))

test.each([
  ['18 floors, of which the 6th is the pre-sale floor', 18, 6, [2, 5, 11], '(11/18)层', 12],
  ['a floor that the building no longer has', 18, 0, [5, 19], '(5/18)层', -1],
  ['nothing accepted', 30, 10, [], '(0/30)层', 20],
])(
  'shows the accepted floors, their height and the pre-sale floor for %s',
  (_, FloorCount, FloorForSale, floors, text, red) => {
    const building = { FloorCount, FloorForSale, AllFloorGuidList: idsTo(FloorCount), FloorList: accepted(...floors) }
    expect(highestAcceptedFloorText(building)).toBe(text)
    const shown = buildingDiagramFloors(building)
    expect(shown.findIndex(({ isForSale }) => isForSale)).toBe(red)
    expect(shown.flatMap(({ isAccepted }, place) => (isAccepted ? FloorCount - place : [])).reverse()).toEqual(
      floors.filter((floor) => floor <= FloorCount),
    )
  },
)

test('finds the highest accepted floor if the server sends `ObjIndex` as text and leaves out 0', () => {
  const FloorList = [{ FloorID: '11', ObjIndex: '10' }, { FloorID: '10', ObjIndex: '9' }, { FloorID: '1' }] as never
  expect(highestAcceptedFloorText({ FloorCount: 18, AllFloorGuidList: idsTo(18), FloorList })).toBe('(11/18)层')
})

test('a building without units is called by its name alone', () => {
  expect(
    [
      { BuildingName: '1#楼', UnitName: '2' },
      { BuildingName: '1#楼', UnitName: '' },
    ].map(buildingLabel),
  ).toEqual(['1#楼-2单元', '1#楼'])
})

describe('the diagram', () => {
  const state = (item: string, floor: number, fields: Partial<SiteStatusRow> = {}): SiteStatusRow => ({
    ProcessAcceptanceItemID: item,
    ProcessAcceptanceItemName: item,
    BuildingID: 'b',
    BuildingUnitID: 'u',
    FloorID: String(floor),
    RoomID: NO_ID,
    Status: 2,
    ...fields,
  })
  const ofRooms = (floor: number, count: number) =>
    Array.from({ length: count }, (_, room) => state('room', floor, { RoomID: `${floor} ${room}` }))
  const items = [
    ['room', 2],
    ['floor', 1],
    ['other', 1],
    ['none', 0],
  ].map(([id, type]) => ({ ProcessAcceptanceItemID: id as string, ProcessAcceptanceType: type as number }))
  /** Twelve storeys with five rooms each, and a roof. */
  const floors = idsTo(13).map((FloorID) => ({
    FloorID,
    FloorName: FloorID,
    ObjIndex: Number(FloorID),
    IsStandrad: Number(FloorID !== '13'),
  }))
  const rooms = idsTo(12).flatMap((FloorID) => Array.from({ length: 5 }, () => ({ FloorID, BuildingUnitID: 'u' })))
  const marks = (states: SiteStatusRow[], unit = 'u') =>
    createFloorMarks({ AllFloorGuidList: idsTo(13), BuildingUnitID: unit }, { floors, rooms, items, states }).map(
      ({ FloorName, TopNum, rows }) => [FloorName, TopNum, rows.map((row) => row.ProcessAcceptanceItemID).join()],
    )

  it.each<[name: string, states: SiteStatusRow[], expected: unknown[], unit?: string]>([
    ['four of five rooms', [...ofRooms(9, 4), ...ofRooms(6, 5)], [['6', 2 + 7, 'room']]],
    ['the fifth room', [...ofRooms(9, 5), ...ofRooms(6, 5)], [['9', 2 + 4, 'room']]],
    ['a floor without rooms of the unit', ofRooms(9, 5).map((row) => ({ ...row, BuildingUnitID: 'v' })), [], 'v'],
    ['two floors', [state('floor', 3), state('floor', 7)], [['7', 2 + 6, 'floor']]],
    ['the whole building', [state('floor', 3, { BuildingUnitID: NO_ID })], [['3', 2 + 10, 'floor']]],
    ['a unit that still waits', [state('floor', 3, { Status: 1 }), state('floor', 3, { BuildingUnitID: NO_ID })], []],
    ['the roof', [state('floor', 13)], []],
    [
      'several items, in their order',
      [state('other', 4), state('floor', 4), state('none', 4)],
      [['4', 2 + 9, 'floor,other']],
    ],
  ])('marks the highest floor on which an item is complete: %s', (_, states, expected, unit) => {
    expect(marks(states, unit)).toEqual(expected)
  })
})

import { beforeEach, expect, it } from 'vitest'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { createBuildingTabs } from '@/services/buildingTabs'
import {
  type ChosenAcceptancePlace,
  type AcceptanceFormPoint,
  newAcceptanceApplication,
  type ProcessAcceptanceItem,
  recordCheckPointResult,
  placeNamesForList,
  createTileGroups,
} from '.'

beforeEach(() => {
  memoryPhone.reset()
})

const item = { ProcessAcceptanceItemID: 'seal', ProcessAcceptanceItemName: '防水' } as ProcessAcceptanceItem
const building = (number: number) => ({
  BuildingID: `${number}`,
  BuildingName: `${number}#楼`,
  FloorCount: 12,
  CreateTime: `2026/01/0${number}`,
})
const floor = (BuildingID: string, FloorName: string) => ({
  FloorID: `${BuildingID}-${FloorName}`,
  BuildingID,
  FloorName,
  ObjIndex: Number(FloorName),
})
const unit = (BuildingID: string, UnitName: string) => ({
  BuildingUnitID: `${BuildingID}/${UnitName}`,
  BuildingID,
  UnitName,
})
// Like a row of the server: with the names of its floor, unit and building.
const room = (RoomName: string, UnitName: string) => ({
  RoomID: RoomName,
  RoomName,
  FloorID: '7-9',
  FloorName: '9',
  BuildingID: '7',
  BuildingName: '7#楼',
  UnitName,
  BuildingUnitID: `7/${UnitName}`,
  ObjIndex: Number(RoomName),
})
const tabs = createBuildingTabs({
  BuildingList: [building(8), building(7)],
  BuildingUnitList: [unit('7', '2'), unit('7', '1'), unit('8', '1')],
  FloorList: [floor('7', '9'), floor('8', '11')],
  RoomList: [room('901', '1'), room('903', '2'), room('902', '2')],
})

it.each([
  ['7#楼-2', true, ['902', '903'], '7#楼-2-902,7#楼-2-903'],
  ['8#楼', false, ['11层'], '8#楼-11层'],
])('places chosen in %s get short names in the application', (name, byRoom, labels, text) => {
  const tiles = createTileGroups(
    tabs.find(({ BuildingUnitName }) => BuildingUnitName === name)!,
    byRoom,
  ).flatMap((group) => group.tiles)
  expect(tiles.map(({ label }) => label)).toEqual(labels)
  const selectRoomArr = tiles.map(({ part }) => part as unknown as ChosenAcceptancePlace)
  const { ProcessAcceptanceModel: model } = newAcceptanceApplication(
    { selectProcessAcceptance: item, selectRoomArr },
    null,
  )
  expect(placeNamesForList(model.PositionStr)).toBe(text)
})

it('a check point whose photo was deleted again has no result, so that the application can be sent', () => {
  const record = newAcceptanceApplication({ selectProcessAcceptance: item, selectRoomArr: [] }, null)
  const point = {
    AcceptancePointID: 'joint',
    ImgList: [{ thumb: 'a' }],
    Directions: '',
    list: [],
  } as unknown as AcceptanceFormPoint
  recordCheckPointResult(point, record, 0, null)
  expect(point.list).toHaveLength(1)
  point.ImgList.pop()
  recordCheckPointResult(point, record, 0, null)
  expect(point.list).toEqual([])
})

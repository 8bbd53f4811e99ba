import { expect, it } from 'vitest'
import { NO_ID } from '@/utils/noId'
import { stationTypeTree } from './catalogue'
import { stationPlaceFields } from './form'
import { createBuildingEntries, type StationFloorOrRoom } from './parts'
import type { SupervisorType } from './records'

it('a type is placed below its parent, even if it is older', () => {
  const type = (SupervisorTypeID: string, ParentCheckItemID: string, minute: number) =>
    ({
      SupervisorTypeID,
      SupervisorTypeName: SupervisorTypeID,
      ParentCheckItemID,
      ProfessionID: 'p',
      ProfessionName: '土建',
      CreateTime: `2026-01-01 08:0${minute}:00`,
    }) as SupervisorType
  const [profession] = stationTypeTree([type('parent', NO_ID, 5), type('child', 'parent', 1), type('first', NO_ID, 3)])
  expect(profession!.title).toBe('土建')
  expect(profession!.children.map(({ title }) => title)).toEqual(['first', 'parent'])
  expect(profession!.children[1]!.children.map(({ title }) => title)).toEqual(['child'])
})

it('a building with several units has an entry for each, and a building without floors has none', () => {
  const building = (BuildingID: string, minute: number, FloorCount = 3) => ({
    BuildingID,
    BuildingName: BuildingID,
    FloorCount,
    CreateTime: `2026-01-01 08:0${minute}:00`,
  })
  const unit = (BuildingID: string, UnitName: string, minute: number) => ({
    BuildingID,
    UnitName,
    BuildingUnitID: BuildingID + UnitName,
    CreateTime: `2026-01-01 08:0${minute}:00`,
  })
  const entries = createBuildingEntries(
    [building('B', 3), building('A-1', 1), building('none', 0, 0), building('C', 4)],
    [unit('B', '10', 6), unit('B', '2', 6), unit('A-1', '1', 2)],
  )
  expect(
    entries.map(({ BuildingUnitName, BuildingUnitID, UnitName }) => [BuildingUnitName, BuildingUnitID, UnitName]),
  ).toEqual([
    ['A-1', 'A-11', '1'],
    ['C', null, null],
    ['B-2', 'B2', '2'],
    ['B-10', 'B10', '10'],
  ])
})

it('choosing a place sets its plan and full name, and removes the marks', () => {
  const floor = {
    BuildingID: 'b',
    BuildingName: 'S-1#商铺',
    BuildingUnitID: null,
    UnitName: '2',
    FloorID: 'f',
    FloorName: '3',
    FloorImg: 'floor.png',
  }
  expect(stationPlaceFields(floor)).toMatchObject({
    BuildingName: 'S-1#商铺',
    UnitName: '2',
    BuildingUnitName: '2',
    RoomID: null,
    ProjectPicUrl: 'floor.png',
    ProjectPicTagJson: null,
    position: 'S-1#商铺\n2单元\n3层\n',
  })
  const room: StationFloorOrRoom = { ...floor, RoomID: 'r', RoomName: '301', HouseTypePic: 'room.png' }
  expect(stationPlaceFields(room)).toMatchObject({ RoomName: '301', ProjectPicUrl: 'room.png' })
})

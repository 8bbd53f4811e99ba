import { expect, it } from 'vitest'
import type { ProjectBuildings } from '@/services/buildings'
import { createBuildingTabs } from '@/services/buildingTabs'
import { NO_ID } from '@/utils/noId'
import { toChosenMeasurePlace, type MeasureRecordPlace, MeasuredPlaces } from './parts'
import type { MeasuringParty } from './records'

/** A building of two units and seven floors, each with a room in either unit. */
const names = ['1', '2', '3', '4', '5', '6', '7']
const [one, two] = createBuildingTabs({
  BuildingList: [{ BuildingID: 'b', BuildingName: 'S-3#楼', FloorCount: 7, CreateTime: '2026/01/01 00:00:00' }],
  BuildingUnitList: ['1', '2'].map((UnitName) => ({ BuildingUnitID: UnitName, BuildingID: 'b', UnitName })),
  FloorList: names.map((name, ObjIndex) => ({ FloorID: name, BuildingID: 'b', FloorName: name, ObjIndex })),
  RoomList: names.flatMap((FloorID) =>
    ['1', '2'].map((BuildingUnitID, ObjIndex) => ({
      RoomID: `${FloorID}0${BuildingUnitID}`,
      FloorID,
      BuildingUnitID,
      RoomName: `${FloorID}0${BuildingUnitID}`,
      ObjIndex,
    })),
  ),
} satisfies ProjectBuildings)

const head = (
  CheckObj: MeasuringParty,
  BuildingUnitID: string,
  FloorID: string,
  RoomID = NO_ID,
): MeasureRecordPlace => ({
  MeasureID: `${CheckObj} ${BuildingUnitID} ${FloorID}`,
  CheckObj,
  BuildingID: 'b',
  BuildingUnitID,
  FloorID,
  RoomID,
})

it('a record for the whole building counts for each unit that has no record of its own', () => {
  const heads = [head(2, '1', '3'), head(2, NO_ID, '5'), head(1, '1', '5'), head(3, NO_ID, '3')]
  const [first, second] = [one!, two!].map((tab) => new MeasuredPlaces(heads, tab, false))
  expect([first!.coverage(2), second!.coverage(2), second!.coverage(1)]).toEqual(['28.57%', '14.29%', '0%'])
  const [third, fifth] = [one!.floors[2]!, one!.floors[4]!]
  expect([
    first!.highestPartyAt(third),
    first!.highestPartyAt(fifth),
    second!.highestPartyAt(third),
    second!.highestPartyAt(fifth),
  ]).toEqual([2, 1, 3, 2])
  expect([first!.recordOf(fifth, 2)?.MeasureID, second!.recordOf(third, 2)]).toEqual([`2 ${NO_ID} 5`, undefined])
})

it('rooms are counted in their own unit', () => {
  const parts = new MeasuredPlaces(
    // Some servers send the party as text.
    [head('1' as never, '1', '3', '301'), head(3, '1', '3', '301'), head(1, '2', '3', '302')],
    one!,
    true,
  )
  expect([parts.coverage(1), parts.coverage(2), parts.highestPartyAt(one!.floors[2]!.children[0]!)]).toEqual([
    '14.29%',
    '0%',
    3,
  ])
})

it('a chosen floor or room has the names of its building and unit, even if the building has a hyphen in its name', () => {
  const [floor] = two!.floors
  const named = { BuildingName: 'S-3#楼', UnitName: '2', FloorName: '1' }
  expect(toChosenMeasurePlace(floor!, two!)).toMatchObject({ ...named, RoomID: NO_ID, RoomName: null })
  expect(toChosenMeasurePlace(floor!.children[0]!, two!)).toMatchObject({ ...named, RoomName: '102' })
})

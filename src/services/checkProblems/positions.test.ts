/*
 * Tests the tree from which a user chooses a place. The first tests build it from handmade
 * records; the others call `readProjectPlaceTree` with an in-memory server and database, and count
 * requests to tell whether the places came from the phone. The server's store is shared by these
 * tests, while the phone and its database are set up anew before each.
 */
import { shell } from '@shell'
import { beforeEach, expect, it } from 'vitest'
import { buildings, projects } from '../../../server/company/records'
import { fillSamples } from '../../../server/samples/fill'
import { Store } from '../../../server/store/store'
import { memoryDatabase } from '../../../tests/support/memoryDatabase'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { MemoryServer } from '../../../tests/support/memoryServer'
import { EventUtil } from '@/app/events'
import { installRequestLayer, post } from '@/app/request'
import { DBUtils } from '@/db'
import { type ProjectBuildings, roomsByFloor } from '@/services/buildings'
import { NO_ID } from '@/utils/noId'
import { addRoomsToFloors, createBuildingFloorTree, readProjectPlaceTree } from './positions'

/**
 * `day` must have one digit, as it follows a 0 in the date. It decides the order of the buildings.
 */
const building = (BuildingID: string, FloorCount = 2, day = 1) => ({
  BuildingID,
  BuildingName: `${BuildingID}#楼`,
  FloorCount,
  CreateTime: `2024-03-0${day} 09:00:00`,
})
const unit = (BuildingID: string, number: number) => ({
  BuildingUnitID: `${BuildingID}-${number}`,
  BuildingID,
  UnitName: String(number),
})
const floor = (BuildingID: string, ObjIndex: number) => ({
  FloorID: `${BuildingID}/${ObjIndex}`,
  BuildingID,
  FloorName: String(ObjIndex),
  ObjIndex,
})
const room = (FloorID: string, BuildingUnitID: string, ObjIndex: number) => ({
  RoomID: `${FloorID}/${ObjIndex}`,
  FloorID,
  BuildingUnitID,
  RoomName: String(ObjIndex),
  ObjIndex,
})

/**
 * C has a floor record but a `FloorCount` of 0, and the count decides: C is left out. B has no
 * units, so its room carries `NO_ID`, the same id that `topOf` gives to a building without units.
 */
const places: ProjectBuildings = {
  BuildingList: [building('C', 0), building('B', 2, 2), building('A')],
  BuildingUnitList: [unit('A', 2), unit('A', 10), unit('A', 1)],
  FloorList: [floor('A', 2), floor('A', 1), floor('B', 1), floor('C', 1)],
  RoomList: [room('A/1', 'A-2', 102), room('A/1', 'A-1', 101), room('B/1', NO_ID, 101)],
}

/**
 * `createBuildingFloorTree` leaves the floors without rooms; `addRoomsToFloors` then fills them in
 * place, for one building or unit at a time.
 */
function treeOf(all: ProjectBuildings) {
  const tree = createBuildingFloorTree(all)
  for (const top of tree) addRoomsToFloors(top, roomsByFloor(all.RoomList))
  return tree
}

it('the tree of places lists units by number, each with all floors and its own rooms, and no building without floors', () => {
  const outline = treeOf(places).map(({ title, children }) => [
    title,
    ...children.map((each) => [each.title, ...each.children.map((inner) => inner.title)].join(' ')),
  ])
  // Units follow their numbers: as text, 10 would come before 2. Each unit repeats both floors of
  // A, but room 102 appears only in unit 2, whose id it carries.
  expect(outline).toEqual([
    ['A#楼1单元', '1层 101', '2层'],
    ['A#楼2单元', '1层 102', '2层'],
    ['A#楼10单元', '1层', '2层'],
    ['B#楼', '1层 101'],
  ])
})

it("the title of a building leaves out its only unit, which the building's rooms still name", () => {
  // With a `unitCount` of 1 the title is the bare building name. Room 102 belongs to the unit
  // removed here, so 101 is the only room left on the first floor.
  const [only] = treeOf({ ...places, BuildingUnitList: [unit('A', 1)] })
  expect(only!.title).toBe('A#楼')
  expect(only!.children[0]!.children[0]!.obj).toMatchObject({
    BuildingID: 'A',
    BuildingName: 'A#楼',
    BuildingUnitID: 'A-1',
    UnitName: '1',
    FloorID: 'A/1',
    FloorName: '1',
    RoomName: '101',
  })
})

/**
 * Created once for the file, so a record that one test puts into the store is still there for the
 * next.
 */
const store = new Store()
await fillSamples(store)
const server = new MemoryServer(store)
installRequestLayer({ returnToLogin: () => Promise.resolve() })

beforeEach(async () => {
  // A download begins with `throwIfOffline`, so the tests need a network.
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  memoryPhone.reset()
  const { Msg } = await post('login', { PostContent: { UserName: '13800000001', Password: 'site2026' } })
  memoryPhone.storage.set('UserToken', JSON.stringify(Msg))
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('positions', '')
})

it("the places of a project that isn't on the phone are downloaded once, without deleted buildings", async () => {
  const { ProID } = store.table(projects).where({ ProName: '滨江澜庭' })[0]!
  const [known] = store.table(buildings).where({ ProjectID: ProID })
  // Created in 2000, this copy would come first in the tree if it weren't filtered out, and
  // `firstRooms` looks at the first entry.
  const deleted = { ...known!, BuildingID: 'gone', CreateTime: '2000/01/01 00:00:00', IsDeleted: true }
  store.change(() => store.table(buildings).put(deleted))
  const firstRooms = async () => {
    const {
      tree: [top],
      loadRooms,
    } = await readProjectPlaceTree(ProID)
    await loadRooms(top!)
    return top!.children.map(({ title, children }) => [title, ...children.map((room) => room.title)])
  }
  const fetched = await firstRooms()
  expect(fetched[1]).toEqual(['1层', '101', '102'])
  // The download returns before its places are stored. Without this wait, the second read could
  // find nothing on the phone and send another request.
  await expect.poll(async () => (await DBUtils.sql.select('t_building')).length).toBeGreaterThan(0)
  const before = server.requests
  expect(await firstRooms()).toEqual(fetched)
  expect(server.requests).toBe(before)
})

it('the places of a project are downloaded again when a synchronisation was cut off before the floors came', async () => {
  const { ProID } = store.table(projects).where({ ProName: '滨江澜庭' })[0]!
  // The building claims two floors, but none are stored. A tree made from this copy would have no
  // children, so a floor in the result proves that the download took place.
  await DBUtils.saveRecords('t_building', 'BuildingID', { ...building('A'), ProjectID: ProID })
  expect((await readProjectPlaceTree(ProID)).tree[0]!.children.length).toBeGreaterThan(0)
})

it('a project on the phone whose buildings have no floors yet needs no request', async () => {
  // With a `FloorCount` of 0, absent floors are no sign of an incomplete copy. The tree is empty,
  // but the stored list of buildings isn't, and that list decides about the download.
  await DBUtils.saveRecords('t_building', 'BuildingID', { ...building('A', 0), ProjectID: 'young' })
  const before = server.requests
  // Array elements are evaluated in order, so the requests are counted after the read has
  // finished.
  expect([(await readProjectPlaceTree('young')).tree, server.requests - before]).toEqual([[], 0])
})

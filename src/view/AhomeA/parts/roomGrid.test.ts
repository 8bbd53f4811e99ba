import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { effectScope } from 'vue'
import { shell } from '@shell'
import { memoryDatabase } from '../../../../tests/support/memoryDatabase'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { DBUtils } from '@/db'
import { HomeFileService, type HomeBuilding, type HomeUnit, type ProblemRoomFilter } from '@/services/homeFiles'
import { storeCurrentProject } from '@/services/projects'
import { useBuildingAndUnitChoice, useRoomsOfPlace } from './roomGrid'

const building = (BuildingID: string) => ({ BuildingID, BuildingName: BuildingID }) as HomeBuilding
const unit = (BuildingID: string, name: string) =>
  ({ BuildingID, BuildingUnitID: `${BuildingID}-${name}`, UnitName: name }) as HomeUnit

/** By building: the function with which the test answers the request for the building's units. */
let answers: Map<string, (units: HomeUnit[]) => void>
let asked: Partial<ProblemRoomFilter>[]

beforeEach(async () => {
  memoryPhone.reset()
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  storeCurrentProject({ ProID: 'p', ProName: '滨江澜庭', OrgID: 'o', AreaOrgID: '', AreaOrgName: '' })
  answers = new Map()
  asked = []
  vi.spyOn(HomeFileService, 'BuildingList').mockResolvedValue(['1#', '2#', '3#'].map(building))
  vi.spyOn(HomeFileService, 'BuildingUnitList').mockImplementation(
    (id) => new Promise((resolve) => answers.set(id, resolve)),
  )
  vi.spyOn(HomeFileService, 'GetProblemRoomList').mockImplementation((wish) => {
    asked.push(wish)
    return Promise.resolve([])
  })
})

async function openGrid() {
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  const page = scope.run(() => {
    const grid = useRoomsOfPlace()
    return { ...grid, ...useBuildingAndUnitChoice(grid) }
  })!
  await vi.waitUntil(() => answers.has('1#'))
  answers.get('1#')!([unit('1#', '1')])
  await vi.waitUntil(() => !page.rooms.loading)
  asked = []
  return page
}

it('if the user taps two buildings one after the other, the rooms of the second one are shown', async () => {
  const { title, rooms, chooseBuilding } = await openGrid()
  const taps = ['2#', '3#'].map((id) => chooseBuilding(building(id)))
  await vi.waitUntil(() => answers.has('3#'))
  answers.get('3#')!([unit('3#', '1')])
  await taps[1]
  answers.get('2#')!([unit('2#', '1')])
  await taps[0]
  await vi.waitUntil(() => rooms.data?.name === '3#')
  expect([title.value, asked]).toEqual(['3#', [{ ProjectID: 'p', BuildingID: '3#', BuildingUnitID: '3#-1' }]])
})

it('a building of several units shows no rooms before one of them is chosen', async () => {
  const { title, rooms, units, chooseBuilding, chooseUnit } = await openGrid()
  const tap = chooseBuilding(building('2#'))
  await vi.waitUntil(() => answers.has('2#'))
  answers.get('2#')!(['1', '2'].map((name) => unit('2#', name)))
  await tap
  expect([units.value.length, asked]).toEqual([2, []])
  chooseUnit(units.value[1]!)
  await vi.waitUntil(() => rooms.data?.name === '2#-2单元')
  expect([title.value, asked]).toEqual(['2#-2单元', [{ ProjectID: 'p', BuildingID: '2#', BuildingUnitID: '2#-2' }]])
})

import { expect, it, onTestFinished, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import '../../../../../tests/support/memoryPhone'
import { chooseFilterOption } from '@/components/filterBar/items'
import { HOUSE_PROBLEM_RANGE } from '@/services/houseProblems'
import { useHouseFilterBar } from './storedFilter'

const units = vi.hoisted(() => vi.fn<() => object[]>())
vi.mock('@/services/buildings/stored', () => ({
  storedBuildings: () => Promise.resolve(['1#楼', '2#楼'].map((name) => ({ BuildingID: name, BuildingName: name }))),
  storedUnits: () => Promise.resolve(units()),
  storedFloors: () => Promise.resolve([{ FloorName: 5 }]),
}))
const UNIT = 1

it('a chosen unit stays after a synchronisation, and is cleared when another building or project is chosen', async () => {
  const project = ref({ ProID: 'p' })
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  const { items, open, read } = scope.run(() => useHouseFilterBar(project))!
  const [building, unit] = items as [(typeof items)[0], (typeof items)[0]]
  await vi.waitUntil(() => building.data.length)
  chooseFilterOption(building, 0)
  units.mockReturnValue([{ UnitName: '1' }, { UnitName: '2' }])
  await open(UNIT)
  chooseFilterOption(unit, 1)
  expect(read()).toMatchObject({ building: { BuildingID: '1#楼' }, BuildingUnitName: '2' })

  units.mockReturnValue([{ UnitName: '2' }, { UnitName: '3' }])
  await open(UNIT)
  expect(read().BuildingUnitName).toBe('2')

  chooseFilterOption(building, 1)
  await open(UNIT)
  expect(read()).toMatchObject({ building: { BuildingID: '2#楼' }, BuildingUnitName: undefined })
  project.value = { ProID: 'other' }
  expect(read()).toMatchObject({ ProID: 'other', building: undefined, range: HOUSE_PROBLEM_RANGE.OWN })
})

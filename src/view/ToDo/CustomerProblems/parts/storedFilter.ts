import { computed, reactive, type Ref, watch } from 'vue'
import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import {
  chooseFilterOption,
  chosenFilterOption,
  type ListFilterItem,
  createListFilter,
} from '@/components/filterBar/items'
import { storedBuildings, storedFloors, storedUnits } from '@/services/buildings/stored'
import { HOUSE_PROBLEM_RANGE, houseProblemTypes, type StoredHouseFilter } from '@/services/houseProblems'
import { sortedByObjIndex } from '@/utils'

interface Named {
  name: string
}

interface Building extends Named {
  BuildingID: string
  BuildingName: string
}

interface Part extends Named {
  /** The name that problem records contain: "2" for "2单元". */
  part: string
}

const ranges = [
  { name: '待我整改', range: HOUSE_PROBLEM_RANGE.OWN },
  { name: '本单位待整改', range: HOUSE_PROBLEM_RANGE.ORGANISATION },
]

/** Sorts the rows by their `ObjIndex`. If they can't be read, shows `failure` and returns an empty list. */
async function inOrder<Row extends { ObjIndex?: number }>(rows: Promise<Row[]>, failure: string): Promise<Row[]> {
  try {
    return sortedByObjIndex(await rows)
  } catch (error) {
    shell.toast(failure)
    logFailure(error)
    return []
  }
}

const partOf = (name: string, word: string): Part => ({ part: String(name), name: `${name}${word}` })

/** Replaces the options of a filter. The chosen option stays if it still exists, even at another index. */
function offer(item: ListFilterItem, parts: Part[]) {
  const chosen = chosenFilterOption(item) as Part | undefined
  item.data = parts
  if (!chosen) return
  const place = parts.findIndex(({ part }) => part === chosen.part)
  chooseFilterOption(item, place < 0 ? null : place)
}

/** The five filters for a project's problems on the phone. Unit and floor can only be chosen after a building. */
export function useHouseFilterBar(project: Ref<{ ProID: string } | null>) {
  const ProID = () => project.value?.ProID ?? ''
  const building = reactive(createListFilter<Building>('楼栋', [], 'name', { resetTitle: '楼栋', hideAllItem: true }))
  const unit = reactive(createListFilter<Part>('单元', [], 'name', { resetTitle: '单元', hideAllItem: true }))
  const floor = reactive(createListFilter<Part>('楼层', [], 'name', { resetTitle: '楼层', hideAllItem: true }))
  const type = reactive(createListFilter('类型', houseProblemTypes, 'name', { resetTitle: '类型', hideAllItem: true }))
  const range = reactive(
    createListFilter(ranges[0]!.name, ranges, 'name', { selectedIndex: 0, hideAllItem: true, isScope: true }),
  )
  const items = [building, unit, floor, type, range]
  const BuildingID = computed(() => (chosenFilterOption(building) as Building | undefined)?.BuildingID)

  async function readBuildings() {
    building.data = (await inOrder(storedBuildings(ProID()), '获取楼栋列表失败')).map((row) => ({
      BuildingID: row.BuildingID,
      BuildingName: String(row.BuildingName),
      name: String(row.BuildingName),
    }))
  }

  async function readUnits() {
    const units = await inOrder(storedUnits({ BuildingID: BuildingID.value }), '获取单元列表失败')
    offer(
      unit,
      units.map(({ UnitName }) => partOf(UnitName, '单元')),
    )
  }

  async function readFloors() {
    const floors = await inOrder(storedFloors({ BuildingID: BuildingID.value }), '获取楼层列表失败')
    offer(
      floor,
      floors.map(({ FloorName }) => partOf(FloorName, '层')),
    )
  }

  watch(
    BuildingID,
    () => {
      for (const item of [unit, floor]) {
        chooseFilterOption(item, null)
        item.data = []
        item.disabled = !BuildingID.value
      }
    },
    { immediate: true, flush: 'sync' },
  )

  watch(
    project,
    () => {
      for (const item of items) chooseFilterOption(item, item === range ? 0 : null)
      void readBuildings()
    },
    { immediate: true, flush: 'sync' },
  )

  return {
    items,
    /** Call it when the user opens the filter at index `place`, to load its options. */
    async open(place: number) {
      if (items[place] === building && !building.data.length) await readBuildings()
      if (items[place] === unit) await readUnits()
      if (items[place] === floor) await readFloors()
    },
    read: (): StoredHouseFilter => ({
      ProID: ProID(),
      building: chosenFilterOption(building) as Building | undefined,
      BuildingUnitName: (chosenFilterOption(unit) as Part | undefined)?.part,
      FloorName: (chosenFilterOption(floor) as Part | undefined)?.part,
      CheckProblemType: (chosenFilterOption(type) as (typeof houseProblemTypes)[number] | undefined)?.type,
      range: (chosenFilterOption(range) as (typeof ranges)[number] | undefined)?.range,
    }),
  }
}

import { computed, reactive, type Ref, watch } from 'vue'
import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import { chooseOption, chosenOption, listItem } from '@/components/filterBar/items'
import { DBUtils } from '@/db'
import { HOUSE_RANGE, houseProblemTypes, type StoredFilter } from '@/services/houseProblems'
import { byIndex } from '@/utils'

interface Named {
  name: string
}

interface Building extends Named {
  BuildingID: string
  BuildingName: string
}

interface Part extends Named {
  /** As problems name it, without its word. */
  part: string
}

type Row = Record<string, unknown> & { ObjIndex?: number }

const ranges = [{ name: '待我整改', range: HOUSE_RANGE.OWN }, { name: '本单位待整改', range: HOUSE_RANGE.ORGANISATION }]

/** The parts of a project in their order; empty where they can't be read. */
async function readParts<Option>(table: string, where: object, failure: string, optionOf: (row: Row) => Option): Promise<Option[]> {
  try {
    return byIndex(await DBUtils.sql.select<Row>(table, where)).map(optionOf)
  } catch (error) {
    shell.toast(failure)
    logFailure(error)
    return []
  }
}

const partOf = (field: string, word: string) => (row: Row): Part => ({ part: String(row[field]), name: `${String(row[field])}${word}` })

/** The five filters over the problems of a project; unit and floor hang on the building. */
export function useStoredFilter(project: Ref<{ ProID: string } | null>) {
  const ProID = () => project.value?.ProID ?? ''
  const building = reactive(listItem<Building>('楼栋', [], 'name', { resetTitle: '楼栋', hideAllItem: true }))
  const unit = reactive(listItem<Part>('单元', [], 'name', { resetTitle: '单元', hideAllItem: true }))
  const floor = reactive(listItem<Part>('楼层', [], 'name', { resetTitle: '楼层', hideAllItem: true }))
  const type = reactive(listItem('类型', houseProblemTypes, 'name', { resetTitle: '类型', hideAllItem: true }))
  const range = reactive(listItem(ranges[0]!.name, ranges, 'name', { selectedIndex: 0, hideAllItem: true, isScope: true }))
  const items = [building, unit, floor, type, range]
  const parts = [
    [unit, 't_building_unit', 'UnitName', '单元', '获取单元列表失败'], [floor, 't_floor', 'FloorName', '层', '获取楼层列表失败'],
  ] as const

  async function readBuildings() {
    building.data = await readParts('t_building', { ProjectID: ProID() }, '获取楼栋列表失败', (row) =>
      ({ BuildingID: String(row.BuildingID), BuildingName: String(row.BuildingName), name: String(row.BuildingName) }))
  }

  const BuildingID = computed(() => (chosenOption(building) as Building | undefined)?.BuildingID)
  watch(BuildingID, () => {
    for (const [item] of parts) {
      chooseOption(item, null)
      item.data = []
      item.disabled = !BuildingID.value
    }
  }, { immediate: true, flush: 'sync' })

  watch(project, () => {
    for (const item of items) chooseOption(item, item === range ? 0 : null)
    void readBuildings()
  }, { immediate: true, flush: 'sync' })

  return {
    items,
    /** Reads what a filter offers when it opens. */
    async open(place: number) {
      if (items[place] === building && !building.data.length) await readBuildings()
      for (const [item, table, field, word, failure] of parts) {
        if (items[place] === item) item.data = await readParts(table, { BuildingID: BuildingID.value }, failure, partOf(field, word))
      }
    },
    read: (): StoredFilter => ({
      ProID: ProID(), building: chosenOption(building) as Building | undefined,
      BuildingUnitName: (chosenOption(unit) as Part | undefined)?.part, FloorName: (chosenOption(floor) as Part | undefined)?.part,
      CheckProblemType: (chosenOption(type) as (typeof houseProblemTypes)[number] | undefined)?.type,
      range: (chosenOption(range) as (typeof ranges)[number] | undefined)?.range,
    }),
  }
}

import { computed, ref, shallowRef, watch } from 'vue'
import { shell } from '@shell'
import { showFailureUnlessShown } from '@/app/errorLog'
import { logFailure } from '@/app/failureLog'
import { useLoader } from '@/components/list'
import { usePanelBackKey } from '@/components/panel'
import { createTapGuard, runWithWaitingLayer, runUntilDismissed } from '@/native/waiting'
import { type HomeBuilding, HomeFileService, type HomeUnit, readPassedProblemsThreshold } from '@/services/homeFiles'
import { currentProject } from '@/services/projects'
import { NO_ID } from '@/utils/noId'

type Building = Pick<HomeBuilding, 'BuildingID'>

/** The building or unit whose rooms are shown. Without `unit`, the rooms of the whole building are shown. */
interface Place extends Building {
  /** The name in the title. */
  name: string
  unit?: HomeUnit
}

const NOTHING = '暂无楼栋'

/**
 * Loads the rooms of the chosen building or unit. Before the user chooses, loads the rooms of the project's first
 * building, or of its first unit if it has units.
 */
export function useRoomsOfPlace() {
  const title = ref(NOTHING)
  const threshold = ref(0)
  const chosen = shallowRef<Place | null>(null)
  const ProjectID = () => {
    const project = currentProject()
    if (!project) throw new Error('There is no current project')
    return project.ProID
  }

  async function firstPlace(): Promise<Place | undefined> {
    const project = ProjectID()
    threshold.value = await readPassedProblemsThreshold()
    const [building] = await HomeFileService.BuildingList(project)
    if (!building) return undefined
    const [unit] = await HomeFileService.BuildingUnitList(building.BuildingID)
    // The user may have chosen another building meanwhile, whose name must stay.
    if (title.value === NOTHING) title.value = building.BuildingName
    return { BuildingID: building.BuildingID, name: building.BuildingName, unit }
  }

  const rooms = useLoader({
    query: () => ({ place: chosen.value }),
    async load({ place }) {
      const { BuildingID, name, unit } = place ?? (await firstPlace()) ?? {}
      if (!BuildingID) return null
      const floors = await HomeFileService.GetProblemRoomList({
        BuildingID,
        ProjectID: ProjectID(),
        ...(unit && { BuildingUnitID: unit.BuildingUnitID }),
        ...(!place && { IsDeleted: false }),
      })
      return { floors, name, UnitName: unit?.UnitName ?? '', BuildingUnitID: unit?.BuildingUnitID ?? NO_ID }
    },
    keepWhileSearching: true,
    silent: true,
    waiting: () => (chosen.value ? '正在获取房间信息' : ''),
  })
  return { title, threshold, rooms, chosen, ProjectID }
}

/** The panel in which the user chooses a building and, if it has several units, one of them. */
export function useBuildingAndUnitChoice({ title, rooms, chosen, ProjectID }: ReturnType<typeof useRoomsOfPlace>) {
  const buildings = shallowRef<HomeBuilding[] | null>(null)
  const units = shallowRef<HomeUnit[]>([])
  const building = shallowRef<HomeBuilding>()
  const unit = shallowRef<HomeUnit>()
  let taps = 0

  function hide() {
    taps++
    buildings.value = null
  }
  usePanelBackKey(() => buildings.value, hide)

  async function ask() {
    try {
      const found = await runUntilDismissed(() => HomeFileService.BuildingList(ProjectID()))
      if (!found) return
      if (!found.length) return shell.toast('无楼栋信息！')
      units.value = []
      building.value = unit.value = undefined
      buildings.value = found
    } catch (error) {
      shell.toast('获取楼栋异常，请联系管理！')
      logFailure(error)
    }
  }
  const once = createTapGuard()

  async function chooseBuilding(row: HomeBuilding) {
    const tap = ++taps
    building.value = row
    unit.value = undefined
    title.value = row.BuildingName
    units.value = []
    try {
      const buildingUnits = await runWithWaitingLayer(() => HomeFileService.BuildingUnitList(row.BuildingID))
      if (tap !== taps) return
      if (buildingUnits.length > 1) {
        units.value = buildingUnits
        return
      }
      hide()
      chosen.value = { BuildingID: row.BuildingID, name: row.BuildingName, unit: buildingUnits[0] }
    } catch (error) {
      if (tap === taps) {
        hide()
        showFailureUnlessShown(error)
      }
      logFailure(error)
    }
  }

  function chooseUnit(row: HomeUnit) {
    unit.value = row
    title.value = `${building.value?.BuildingName ?? ''}-${row.UnitName}单元`
    chosen.value = { BuildingID: row.BuildingID, name: title.value, unit: row }
  }

  watch(
    () => rooms.loading,
    (isLoading) => {
      if (!isLoading && unit.value) hide()
    },
  )

  return {
    buildings,
    units,
    toggle: () => (buildings.value ? hide() : once(ask)),
    hide,
    chooseBuilding,
    chooseUnit,
    isChosen: computed(() => ({ building: building.value?.BuildingID, unit: unit.value?.BuildingUnitID })),
  }
}

import { basementPlanAddress, floorPlanAddress, homePlanAddress } from '../drawings/plans'
import type { Store } from '../store/store'
import {
  type Building,
  buildings,
  buildingUnits,
  floors,
  type PrimaryContractRange,
  type Project,
  rooms,
  sampleId,
  sections,
  NO_ID,
} from './records'

export interface ConstructionPlan {
  sections: number
  buildings: number
  floors: number
  /** Per building. 1: the building isn't divided into units. */
  units: number
  /** Per floor of a unit. */
  rooms: number
}

/** The id of a section's drawing. `index` is the section's position in its project. */
export const sectionPicId = (ProID: string, index: number) => sampleId(`plan ${ProID} section ${index + 1}`)

const createTime = '2025-03-01 08:00:00'

/** Adds the sections, buildings, floors and rooms of a project. */
export function addProjectBuildings(store: Store, project: Project, plan: ConstructionPlan): void {
  const projectSections = Array.from({ length: plan.sections }, (_, index) =>
    store.table(sections).put({
      PrimaryContractRangeID: sampleId(`${project.ProID} section ${index + 1}`),
      PrimaryContractRangeName: `${'一二三四五六七八九'[index] ?? index + 1}标段`,
      ProID: project.ProID,
      // Makes the first section the newest, so that lists begin with it.
      CreateTime: `2025-02-${28 - index} 08:00:00`,
      // The last of several sections has no drawing yet.
      ProjectPicID: index && index === plan.sections - 1 ? '' : sectionPicId(project.ProID, index),
    }),
  )
  for (let number = 1; number <= plan.buildings; number++) {
    const section = projectSections[Math.floor(((number - 1) * plan.sections) / plan.buildings)]
    if (section) addBuilding(store, section, number, plan)
  }
}

function addBuilding(store: Store, section: PrimaryContractRange, number: number, plan: ConstructionPlan): void {
  const unitCount = plan.units > 1 ? plan.units : 0
  // Neighbouring buildings differ a little in height.
  const height = plan.floors + (number % 3)
  const isRoofUndrawn = number === plan.buildings
  const forSale = number % 3 ? Math.ceil(height / 2) : 0
  addNamedBuilding(store, section, number, {
    ...plan,
    // Removes the project's name, which `plan` may contain: it isn't the building's.
    name: undefined,
    units: unitCount,
    floors: height,
    isRoofUndrawn,
    forSale,
  })
}

interface BuildingPlan {
  /** Without a name the building is called by its number, e.g. "3#楼". */
  name?: string
  floors: number
  /** 0: the building isn't divided. */
  units: number
  rooms: number
  /** Room numbers begin at 01 in each unit. Without this, they run through the whole floor. */
  countsByUnit?: boolean
  /** The topmost storey has no drawing yet. */
  isRoofUndrawn?: boolean
  /** Flats may be sold once this storey is built; 0: no flats are for sale. */
  forSale?: number
  /** Adds a floor for the roof above the storeys. */
  hasRoofFloor?: boolean
}

const BASEMENTS = 1

export function addNamedBuilding(
  store: Store,
  section: PrimaryContractRange,
  number: number,
  plan: BuildingPlan,
): void {
  const building = store.table(buildings).put({
    BuildingID: sampleId(`${section.ProID} building ${number}`),
    BuildingName: plan.name ?? `${number}#楼`,
    ProjectID: section.ProID,
    PrimaryContractRangeID: section.PrimaryContractRangeID,
    FloorCount: plan.floors,
    FloorForSale: plan.forSale ? plan.forSale + BASEMENTS : 0,
    ObjIndex: number,
    CreateTime: createTime,
  })
  const units = Array.from({ length: plan.units }, (_, index) => addUnit(store, building, index + 1))
  for (let level = 0; level <= plan.floors; level++) addFloor(store, building, units, level, plan)
  if (plan.hasRoofFloor) {
    store.table(floors).put({
      FloorID: sampleId(`${building.BuildingID} roof`),
      BuildingID: building.BuildingID,
      ProjectID: building.ProjectID,
      FloorName: '屋面',
      ObjIndex: plan.floors + 1,
      IsStandrad: 0,
      ProjectPicID: NO_ID,
      FloorImg: '',
    })
  }
}

function addUnit(store: Store, building: Building, number: number) {
  return store.table(buildingUnits).put({
    BuildingUnitID: sampleId(`${building.BuildingID} unit ${number}`),
    BuildingID: building.BuildingID,
    ProjectID: building.ProjectID,
    UnitName: String(number),
    CreateTime: createTime,
  })
}

type Unit = Pick<ReturnType<typeof addUnit>, 'BuildingUnitID' | 'UnitName'>

/** Level 0 is the basement, which has no rooms. */
function addFloor(store: Store, building: Building, units: Unit[], level: number, plan: BuildingPlan): void {
  const { rooms: roomsPerUnit, countsByUnit, isRoofUndrawn } = plan
  const { BuildingID, BuildingName, ProjectID } = building
  const FloorID = sampleId(`${BuildingID} floor ${level}`)
  const FloorName = String(level || -1)
  const isDrawn = !isRoofUndrawn || level < plan.floors
  // All drawn floors above the basement share one drawing.
  const ProjectPicID = isDrawn ? sampleId(`${BuildingID} plan ${level ? 'floor' : 'basement'}`) : NO_ID
  const FloorImg = !isDrawn ? '' : level ? floorPlanAddress(units.length, roomsPerUnit) : basementPlanAddress
  store.table(floors).put({
    FloorID,
    BuildingID,
    ProjectID,
    FloorName,
    ObjIndex: level,
    IsStandrad: level ? 1 : 0,
    ProjectPicID,
    FloorImg,
  })
  if (!level) return
  const places = units.length ? units : [{ BuildingUnitID: NO_ID, UnitName: '' }]
  places.forEach(({ BuildingUnitID, UnitName }, place) => {
    for (let room = 1; room <= roomsPerUnit; room++) {
      const ObjIndex = place * roomsPerUnit + room
      store.table(rooms).put({
        RoomID: sampleId(`${FloorID} room ${ObjIndex}`),
        FloorID,
        BuildingUnitID,
        BuildingID,
        ProjectID,
        RoomName: `${level}${String(countsByUnit ? room : ObjIndex).padStart(2, '0')}`,
        BuildingName,
        UnitName,
        FloorName,
        ObjIndex,
        HouseTypePic: homePlanAddress(ObjIndex),
      })
    }
  })
}

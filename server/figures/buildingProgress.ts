/*
 * Shows how far a process item has come in buildings: the floors on which it is complete in each
 * unit, and the photos from its acceptance points. The first function collects acceptances, floors
 * and rooms of the wanted projects once, groups them by place and looks them up for each building.
 * The second searches the acceptances of a single project. Both use `listAcceptanceStatusByPlace`
 * to learn which places an acceptance covers.
 */
import { acceptanceStateIfFloorComplete } from '../../src/services/projectPortal/floors'
import type { AcceptancePhoto, BuildingProgress } from '../../src/services/projectPortal/records'
import { groupBy } from '../../src/utils/lists'
import { throwRefusal, type SignedCall } from '../action'
import { type Building, buildings, buildingUnits, floors, rooms, sections, NO_ID } from '../company/records'
import { processItems } from '../dictionaries/records'
import { compareLatestUpdateFirst, processAcceptances, listAcceptanceStatusByPlace } from '../work/processAcceptances'
import { ACCEPTANCE_STATUS } from '../../src/services/processAcceptance/rules'

interface ProgressWish {
  ContractRangeIDList: string[]
  ProcessAcceptanceItemID: string
}

/** The units of a building. An undivided building counts as one unit without a name. */
const unitsOf = ({ store }: Pick<SignedCall, 'store'>, BuildingID: string) => {
  const units = store.table(buildingUnits).where({ BuildingID })
  return units.length ? units : [{ BuildingUnitID: NO_ID, UnitName: '' }]
}

/** For each building unit in these sections: the floors on which the process item is complete. */
export function findCompletedFloorsByUnit({ store, content }: SignedCall<ProgressWish>): BuildingProgress[] {
  // A single unknown section refuses the whole request, as `throwRefusal` does not return.
  const wanted = content.ContractRangeIDList.map(
    (id) => store.table(sections).get(id) ?? throwRefusal('您不在此项目中'),
  )
  // Projects narrow the tables that are read; sections then decide which of the buildings are
  // reported.
  const places = new Set(wanted.map(({ ProID }) => ProID))
  const own = new Set(wanted.map(({ PrimaryContractRangeID }) => PrimaryContractRangeID))
  const { ProcessAcceptanceItemID: item } = content
  const type = store.table(processItems).get(item)?.ProcessAcceptanceType ?? 0
  // The field is a parameter because acceptances call their project `ProID`, while floors and
  // rooms call it `ProjectID`.
  const ofProjects = <Row extends object>(rows: readonly Row[], field: keyof Row) =>
    rows.filter((row) => places.has(row[field] as string))
  // One acceptance can cover several places, so it is spread out before grouping. Sorting also
  // comes first, so that the latest update is met first on each floor.
  const states = groupBy(
    ofProjects(store.table(processAcceptances).all(), 'ProID')
      .filter(({ ProcessAcceptanceModel }) => ProcessAcceptanceModel.ProcessAcceptanceItemID === item)
      .flatMap(listAcceptanceStatusByPlace)
      .sort(compareLatestUpdateFirst),
    ({ FloorID }) => FloorID,
  )
  const floorsOf = groupBy(ofProjects(store.table(floors).all(), 'ProjectID'), ({ BuildingID }) => BuildingID)
  // Units share the floors of their building, so a floor alone does not identify a unit's rooms.
  // The key joins both ids and must be built the same way when read below.
  const roomsOf = groupBy(
    ofProjects(store.table(rooms).all(), 'ProjectID'),
    ({ FloorID, BuildingUnitID }) => `${FloorID} ${BuildingUnitID}`,
  )

  const progressOf = (building: Building) => {
    // Copied first, because `sort` would reorder the shared group itself. The highest floor comes
    // first.
    const all = [...(floorsOf.get(building.BuildingID) ?? [])].sort((one, other) => other.ObjIndex - one.ObjIndex)
    // Each unit gets its own row with all floors of the building. `ObjIndex` keeps units next to
    // their building: the units of building 3 get 300, 301 and so on, which leaves room for 100. A
    // unit without rooms on a floor is judged with a room count of 0.
    return unitsOf({ store }, building.BuildingID).map(({ BuildingUnitID, UnitName }, place) => ({
      ContractRangeID: building.PrimaryContractRangeID,
      ProjectID: building.ProjectID,
      BuildingID: building.BuildingID,
      BuildingName: building.BuildingName,
      BuildingUnitID,
      UnitName,
      ObjIndex: building.ObjIndex * 100 + place,
      FloorCount: all.length,
      FloorForSale: building.FloorForSale,
      AllFloorGuidList: all.map(({ FloorID }) => FloorID),
      FloorList: all
        .filter(({ FloorID }) =>
          acceptanceStateIfFloorComplete(type, states.get(FloorID) ?? [], {
            unit: BuildingUnitID,
            rooms: roomsOf.get(`${FloorID} ${BuildingUnitID}`)?.length ?? 0,
          }),
        )
        .map(({ FloorID, ObjIndex }) => ({ FloorID, ObjIndex })),
    }))
  }
  // A project can have buildings in other sections, so they are filtered by section here, not by
  // project.
  return store
    .table(buildings)
    .all()
    .filter(({ PrimaryContractRangeID }) => own.has(PrimaryContractRangeID))
    .flatMap(progressOf)
}

interface PhotoWish {
  BuildingID: string
  BuidingUnitID: string
  ProcessAcceptanceItemID: string
}

/**
 * The photos taken at the acceptance points of a process item, in one unit or a whole building. The newest come first.
 */
export function findAcceptancePhotos({ store, content }: SignedCall<PhotoWish>): AcceptancePhoto[] {
  const { BuildingID, BuidingUnitID, ProcessAcceptanceItemID } = content
  // The building leads to the project, which limits the search below; an unknown building is
  // refused.
  const { ProjectID: ProID } = store.table(buildings).get(BuildingID) ?? throwRefusal('楼栋不存在')
  // An empty unit or `NO_ID` asks for the whole building. A request for one unit also accepts
  // places without a unit, since these concern the building as a whole: for unit 2, places in unit
  // 2 and places without a unit match, but those in unit 1 do not.
  const isThere = (site: ReturnType<typeof listAcceptanceStatusByPlace>[number]) =>
    site.BuildingID === BuildingID &&
    ([NO_ID, site.BuildingUnitID].includes(BuidingUnitID || NO_ID) || site.BuildingUnitID === NO_ID)
  // One matching place is enough: the acceptance then contributes the photos of all its points,
  // including those that belong to its other places. Points without a photo list add nothing.
  return store
    .table(processAcceptances)
    .where({ ProID })
    .filter(
      ({ ProcessAcceptanceModel: { Status, ProcessAcceptanceItemID: item } }) =>
        item === ProcessAcceptanceItemID && Status !== ACCEPTANCE_STATUS.VOID,
    )
    .filter((acceptance) => listAcceptanceStatusByPlace(acceptance).some(isThere))
    .flatMap(({ ProcessAcceptanceModel: { PositionStr }, ProcessAcceptancePointList }) =>
      ProcessAcceptancePointList.flatMap(
        ({
          ProcessAcceptancePointModel: { AcceptancePointName, ProcessAcceptanceItemName, CreateTime },
          ProcessAcceptancePointImgList,
        }) =>
          (ProcessAcceptancePointImgList ?? []).map(({ FileUrl }) => ({
            FileUrl,
            AcceptancePointName,
            ProcessAcceptanceItemName,
            PositionStr,
            CreateTime: String(CreateTime),
          })),
      ),
    )
    .sort((one, other) => other.CreateTime.localeCompare(one.CreateTime))
}

import { action, throwRefusal } from '../../action'
import { projectsOfOrganisation } from '../../company/access'
import { filterRows } from '../../company/lists'
import { buildings, buildingUnits, floors, rooms } from '../../company/records'

/** `ContractRangeID` is the section's id, which the buildings hold as `PrimaryContractRangeID`. */
export const List = action<Record<string, unknown> | null>(({ content, store }) =>
  filterRows(store.table(buildings).all(), { ...content, PrimaryContractRangeID: content?.ContractRangeID }),
)

export const Get = action<string>(({ content: BuildingID, store }) => {
  const Building = store.table(buildings).get(BuildingID) ?? throwRefusal('楼栋不存在')
  return {
    Building,
    FloorList: store.table(floors).where({ BuildingID }),
    RoomList: store.table(rooms).where({ BuildingID }),
  }
})

/** All buildings, units, floors and rooms of a project. */
export const GetBuildingDetailList = action<string>(({ content: ProjectID, store, asker }) => {
  if (!projectsOfOrganisation(store, asker.organisation).some(({ ProID }) => ProID === ProjectID))
    throwRefusal('您不在此项目中')
  return {
    BuildingList: store.table(buildings).where({ ProjectID }),
    BuildingUnitList: store.table(buildingUnits).where({ ProjectID }),
    FloorList: store.table(floors).where({ ProjectID }),
    RoomList: store.table(rooms).where({ ProjectID }),
  }
})

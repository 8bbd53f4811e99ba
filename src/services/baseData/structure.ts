import type { EndpointKey } from '@/config/requestUrl'
import type { Report } from '@/sync/area'
import { downloadChanges } from '@/sync/download'
import { storeChanges } from '@/sync/store'

export interface OfProjects {
  ProjectGuidList: string[]
}

const ofProjects = (action: EndpointKey, group: string, table: string, key: string) =>
  ({ ProjectGuidList: owners }: OfProjects, report?: Report) =>
    downloadChanges({ action, group, owners, ownersField: 'ProjectGuidList', store: storeChanges(table, key) }, report)

export const SynchronizePrimaryContractRangeList = ofProjects(
  'SynchronizePrimaryContractRangeList', 'PrimaryContractRangeList', 't_segment', 'PrimaryContractRangeID')
export const SynchronizeContractRangeList =
  ofProjects('SynchronizeContractRangeList', 'ContractRangeList', 't_unit', 'ContractRangeID')
export const SynchronizeBuildingList =
  ofProjects('SynchronizeBuildingList', 'BuildingList', 't_building', 'BuildingID')
export const SynchronizeBuildingUnitList =
  ofProjects('SynchronizeBuildingUnitList', 'BuildingUnitList', 't_building_unit', 'BuildingUnitID')
export const SynchronizeFloorList = ofProjects('SynchronizeFloorList', 'FloorList', 't_floor', 'FloorID')
export const SynchronizeRoomList = ofProjects('SynchronizeRoomList', 'RoomList', 't_room', 'RoomID')
export const SynchronizeProjectPicList =
  ofProjects('SynchronizeProjectPicList', 'planPic', 't_plan_pic', 'ProjectPicID')
export const SynchronizeContractorsList =
  ofProjects('SynchronizeContractorsList', 'ContractorsList', 't_contractors', 'ContractorsID')
export const SynchronizeParticipantsList =
  ofProjects('SynchronizeParticipantsList', 'ParticipantsList', 't_participants', 'ParticipantsID')

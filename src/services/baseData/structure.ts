/*
 * Downloads the contract sections, buildings, units, floors, rooms, contractors, participants and
 * drawings of the given projects into the phone's tables. `ofProjects` ties an action and the name
 * of its list in the answer to a store function, and `downloadChanges` does the requesting. What a
 * download returns depends on that store function: changed-row writers return rows, the others
 * return picture addresses for the caller to use.
 */
import type { EndpointKey } from '@/config/requestUrl'
import type { ReportProgress } from '@/sync/area'
import { downloadChanges, type ProjectsContent } from '@/sync/download'
import { pictureAddressesInColumn, createChangedRowsWriter, createRowWriterReturningPictures } from '@/sync/store'
import type { ProjectPic } from './records'

/**
 * Copies only `ProjectGuidList` into a new object, so other fields of the caller's content are not
 * sent and the caller's object isn't shared.
 */
const ofProjects =
  <Row extends object, Result>(
    action: EndpointKey,
    group: string,
    store: (rows: Row[]) => Promise<Result[]>,
    sortedBy?: string,
  ) =>
  ({ ProjectGuidList }: ProjectsContent, progress?: ReportProgress) =>
    downloadChanges({ content: { ProjectGuidList }, action, group, store, sortedBy }, progress)

export const SynchronizePrimaryContractRangeList = ofProjects(
  'SynchronizePrimaryContractRangeList',
  'PrimaryContractRangeList',
  createChangedRowsWriter('t_segment', 'PrimaryContractRangeID'),
)
export const SynchronizeContractRangeList = ofProjects(
  'SynchronizeContractRangeList',
  'ContractRangeList',
  createChangedRowsWriter('t_unit', 'ContractRangeID'),
)
export const SynchronizeBuildingList = ofProjects(
  'SynchronizeBuildingList',
  'BuildingList',
  createChangedRowsWriter('t_building', 'BuildingID'),
)
export const SynchronizeBuildingUnitList = ofProjects(
  'SynchronizeBuildingUnitList',
  'BuildingUnitList',
  createChangedRowsWriter('t_building_unit', 'BuildingUnitID'),
)
export const SynchronizeContractorsList = ofProjects(
  'SynchronizeContractorsList',
  'ContractorsList',
  createChangedRowsWriter('t_contractors', 'ContractorsID'),
)

/** Downloads floors and returns the addresses of their plans. */
export const SynchronizeFloorList = ofProjects(
  'SynchronizeFloorList',
  'FloorList',
  createRowWriterReturningPictures<{ FloorImg: string }>('t_floor', 'FloorID', 'FloorImg'),
)
/**
 * The only download here that passes `sortedBy`; for the others it stays undefined.
 */
export const SynchronizeRoomList = ofProjects(
  'SynchronizeRoomList',
  'RoomList',
  createRowWriterReturningPictures<{ HouseTypePic: string }>('t_room', 'RoomID', 'HouseTypePic'),
  'RoomID',
)
export const SynchronizeParticipantsList = ofProjects(
  'SynchronizeParticipantsList',
  'ParticipantsList',
  createRowWriterReturningPictures<{ headimg: string }>('t_participants', 'ParticipantsID', 'headimg'),
)

/** `PicType` of site plans and basement plans. Their pictures are downloaded, so that users see them offline. */
const PLANS = [2, 7]
/** `PicType` of the drawings that the quick synchronisation stores: plans, and layouts of the building site. */
const QUICKLY_STORED = [...PLANS, 4]

/**
 * `Number` lets a type that arrives as text match: '7' is found in [2, 7], '4' is not. A missing
 * type becomes NaN or 0 and matches neither list.
 */
const ofType = (types: number[], pictures: ProjectPic[]) =>
  pictures.filter(({ PicType }) => types.includes(Number(PicType)))

async function storePictures(pictures: ProjectPic[]): Promise<string[]> {
  // The write comes first because the addresses are taken from the rows that the writer returns,
  // not from `pictures`.
  const stored = await createChangedRowsWriter('t_plan_pic', 'ProjectPicID')(pictures)
  // Of stored drawings with types 2, 4 and 7, only 2 and 7 yield addresses: a layout keeps its
  // row, but its picture isn't announced.
  return pictureAddressesInColumn(ofType(PLANS, stored), 'PicUrl')
}

/**
 * Hands drawings of every type to the writer; the filter for plans limits only the returned
 * addresses.
 */
export const SynchronizeProjectPicList = ofProjects('SynchronizeProjectPicList', 'planPic', storePictures)
/** Downloads drawings for the quick synchronisation, which stores only the types in `QUICKLY_STORED`. */
export const quickSynchronizeProjectPicList = ofProjects(
  'SynchronizeProjectPicList',
  'planPic',
  (pictures: ProjectPic[]) => storePictures(ofType(QUICKLY_STORED, pictures)),
)

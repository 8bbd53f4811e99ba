/*
 * Reads the catalogue of station checks from the phone's database and arranges its types for
 * display. The path leads from the types to the check items of one type, and from those items to
 * their targets. Only `stationTypeTree` works without the database; it expects the rows that
 * `readStationTypes` returns.
 */
import { DBUtils } from '@/db'
import { sortedByCreateTime, distinct, type TreeNode, Utils } from '@/utils'
import { NO_ID } from '@/utils/noId'
import type { StationCheckItem, StationTarget, SupervisorType } from './records'
import { STATION_TABLES } from './tables'

const SIDE_STATION = 1

export const readStationTypes = () =>
  DBUtils.sql.select<SupervisorType>(STATION_TABLES.TYPES, { CheckItemType: SIDE_STATION })

/**
 * Professions and types share this shape so that both fit into one tree. A profession's node lacks
 * the profession fields, which tells it apart from a type.
 */
type TypeNode = Pick<SupervisorType, 'SupervisorTypeID' | 'SupervisorTypeName' | 'ParentCheckItemID'> &
  Partial<Pick<SupervisorType, 'ProfessionID' | 'ProfessionName'>>

/** Arranges the types in a tree below their professions, the oldest first. */
export function stationTypeTree(types: readonly SupervisorType[]): TreeNode<TypeNode>[] {
  const sorted = sortedByCreateTime(types)
  const professions = distinct(sorted, 'ProfessionID').map(({ ProfessionID, ProfessionName }): TypeNode => ({
    SupervisorTypeID: ProfessionID,
    SupervisorTypeName: ProfessionName,
    ParentCheckItemID: NO_ID,
  }))
  // A type without a parent is hung below its profession; the others keep their parent. Without
  // this step such types would stand beside the professions instead of below them.
  const rows = sorted.map(
    ({ SupervisorTypeID, SupervisorTypeName, ParentCheckItemID: parent, ProfessionID, ProfessionName }): TypeNode => ({
      SupervisorTypeID,
      SupervisorTypeName,
      ProfessionID,
      ProfessionName,
      ParentCheckItemID: parent === NO_ID ? ProfessionID : parent,
    }),
  )
  // Professions and types are linked through the same ID field, so their IDs must not coincide.
  return Utils.transformTreeData(
    [...professions, ...rows],
    'SupervisorTypeName',
    'desc',
    'SupervisorTypeID',
    'ParentCheckItemID',
  )
}

/** Reads the check items of a type from the phone, the oldest first. */
export const readStationCheckItems = async (SupervisorTypeID: string): Promise<StationCheckItem[]> =>
  sortedByCreateTime(await DBUtils.sql.select<StationCheckItem>(STATION_TABLES.CHECK_ITEMS, { SupervisorTypeID }))

export const readStationTargets = (items: readonly StationCheckItem[]) =>
  DBUtils.sql.select<StationTarget>(STATION_TABLES.TARGETS, {
    SupervisorTypeCheckItemID: items.map(({ SupervisorTypeCheckItemID }) => SupervisorTypeCheckItemID),
  })

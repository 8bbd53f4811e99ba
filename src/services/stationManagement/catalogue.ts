import { DBUtils } from '@/db'
import { distinct, type TreeNode, Utils } from '@/utils'
import { NO_ID } from '@/utils/noId'
import type { StationCheckItem, StationTarget, SupervisorType } from './records'
import { TABLES } from './tables'

const SIDE_STATION = '1'

export const readTypes = () => DBUtils.sql.select<SupervisorType>(TABLES.TYPES, { CheckItemType: SIDE_STATION })

/** Rows that were created together keep their order. */
export const oldestFirst = (one: { CreateTime: string }, other: { CreateTime: string }) =>
  (one.CreateTime < other.CreateTime ? -1 : Number(one.CreateTime > other.CreateTime))

type TypeNode = Pick<SupervisorType, 'SupervisorTypeID' | 'SupervisorTypeName' | 'ParentCheckItemID'>
  & Partial<Pick<SupervisorType, 'ProfessionID' | 'ProfessionName'>>

/** The types below their professions, the oldest first. */
export function typeTree(types: readonly SupervisorType[]): TreeNode<TypeNode>[] {
  const sorted = [...types].sort(oldestFirst)
  const professions = distinct(sorted, 'ProfessionID').map(({ ProfessionID, ProfessionName }): TypeNode =>
    ({ SupervisorTypeID: ProfessionID, SupervisorTypeName: ProfessionName, ParentCheckItemID: NO_ID }))
  const rows = sorted.map(({ SupervisorTypeID, SupervisorTypeName, ParentCheckItemID: parent, ProfessionID, ProfessionName }): TypeNode => ({
    SupervisorTypeID, SupervisorTypeName, ProfessionID, ProfessionName, ParentCheckItemID: parent === NO_ID ? ProfessionID : parent,
  }))
  return Utils.transformTreeData(
    [...professions, ...rows], 'SupervisorTypeName', 'desc', 'SupervisorTypeID', 'ParentCheckItemID')
}

/** The check items of a type, the oldest first. */
export async function readCheckItems(SupervisorTypeID: string): Promise<StationCheckItem[]> {
  const items = await DBUtils.sql.select<StationCheckItem>(TABLES.CHECK_ITEMS, { SupervisorTypeID })
  return items.sort(oldestFirst)
}

export const readTargets = (items: readonly StationCheckItem[]) => DBUtils.sql.select<StationTarget>(
  TABLES.TARGETS, { SupervisorTypeCheckItemID: items.map(({ SupervisorTypeCheckItemID }) => SupervisorTypeCheckItemID) })

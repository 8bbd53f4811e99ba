import { DBUtils } from '@/db'
import type { StationCheckItem, StationTarget, SupervisorType } from './records'
import { TABLES } from './tables'

const SIDE_STATION = '1'

export const readTypes = () => DBUtils.sql.select<SupervisorType>(TABLES.TYPES, { CheckItemType: SIDE_STATION })

/** The check items of a type, the oldest first. */
export async function readCheckItems(SupervisorTypeID: string): Promise<StationCheckItem[]> {
  const items = await DBUtils.sql.select<StationCheckItem>(TABLES.CHECK_ITEMS, { SupervisorTypeID })
  return items.sort((one, other) => (one.CreateTime < other.CreateTime ? -1 : 1))
}

export const readTargets = (items: readonly StationCheckItem[]) => DBUtils.sql.select<StationTarget>(
  TABLES.TARGETS, { SupervisorTypeCheckItemID: items.map(({ SupervisorTypeCheckItemID }) => SupervisorTypeCheckItemID) })

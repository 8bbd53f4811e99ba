import type { MaterialType } from '../../src/services/materialAcceptance/classes'
import type { Store } from '../store/store'
import { defineTable } from '../store/table'

export const materialTypes = defineTable<MaterialType>('materialType', 'MaterialTypeID', 'all')

/** The ids of a material type and of all types below it: a search for steel must find rebar, too. */
export function materialTypeWithSubtypes(store: Store, MaterialTypeID: string): Set<string> {
  const ids = new Set([MaterialTypeID])
  const rows = store.table(materialTypes).all()
  let size = 0
  while (size < ids.size) {
    size = ids.size
    for (const row of rows) if (ids.has(row.ParentID)) ids.add(row.MaterialTypeID)
  }
  return ids
}

import type { MaterialType } from '../../src/services/materialAcceptance/classes'
import type { Store } from '../store/store'
import { defineTable } from '../store/table'

export const materialTypes = defineTable<MaterialType>('materialType', 'MaterialTypeID', 'all')

/** The ids of a material type and of all types below it: a search for steel must find rebar, too. */
export function materialTypeWithSubtypes(store: Store, MaterialTypeID: string): Set<string> {
  const found = new Set([MaterialTypeID])
  const rows = store.table(materialTypes).all()
  let size = 0
  while (size < found.size) {
    size = found.size
    for (const row of rows) if (found.has(row.ParentID)) found.add(row.MaterialTypeID)
  }
  return found
}

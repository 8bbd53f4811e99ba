import { useRecentChoices } from '@/components/chooser'
import type { MaterialType } from '@/services/materialAcceptance/classes'

/** Some stored entries hold their material type in the field `obj`. */
type Stored = MaterialType & { obj?: MaterialType }

function read(entry: Stored) {
  const row = { ...entry, ...entry.obj }
  return {
    ...row,
    id: entry.MaterialTypeID || row.MaterialTypeID,
    name: entry.MaterialTypeName || row.MaterialTypeName,
  }
}

export const useRecentMaterialTypes = () =>
  useRecentChoices('LATELY_SELECT_LIST', 'MaterialTypeID', { most: 10, lasting: true, read })

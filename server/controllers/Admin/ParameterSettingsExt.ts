import { action } from '../../action'
import { filterRows } from '../../company/lists'
import { parameterExts } from '../../dictionaries/records'

export const List = action<Record<string, unknown> | null>(({ content, store, asker }) =>
  filterRows(
    store
      .table(parameterExts)
      .all()
      .filter(({ TopOrgID }) => !TopOrgID || TopOrgID === asker.organisation.TopOrgID),
    content,
  ),
)

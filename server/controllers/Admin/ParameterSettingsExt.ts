import { action } from '../../action'
import { filterRows } from '../../company/lists'
import { parameterExtensions } from '../../dictionaries/records'

export const List = action<Record<string, unknown> | null>(({ content, store, asker }) =>
  filterRows(
    store
      .table(parameterExtensions)
      .all()
      .filter(({ TopOrgID }) => !TopOrgID || TopOrgID === asker.organisation.TopOrgID),
    content,
  ),
)

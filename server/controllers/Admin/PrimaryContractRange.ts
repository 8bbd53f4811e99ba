import { action } from '../../action'
import { filterRows } from '../../company/lists'
import { buildings, sections } from '../../company/records'

type SectionFilter = (Record<string, unknown> & { BuildingIDList?: string[] | null }) | null

export const List = action<SectionFilter>(({ content, store }) => {
  const sectionIds = content?.BuildingIDList?.map((id) => store.table(buildings).get(id)?.PrimaryContractRangeID)
  const rows = store
    .table(sections)
    .all()
    .filter(({ PrimaryContractRangeID }) => !sectionIds || sectionIds.includes(PrimaryContractRangeID))
  return filterRows(rows, content)
})

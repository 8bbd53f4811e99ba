import {
  ANSWER_COLUMN_TYPE,
  type SummaryColumn,
  type SummaryRow,
  type Unit,
} from '../../src/services/informationCollection/records'
import type { Store } from '../store/store'
import {
  findCollectionTemplateColumns,
  collectionTaskRespondents,
  collectionUnitAnswers,
  type StoredCollectionTask,
} from './informationCollection'

const unitColumns: [title: string, field: keyof Unit][] = [
  ['区域', 'RegionOrgName'],
  ['主项目', 'ParentProjectName'],
  ['分期项目', 'ProjectName'],
  ['组团', 'BuildingGroupName'],
  ['标段', 'ContractRangeName'],
]
const text = (ColumnName: string): SummaryColumn => ({ ColumnName, ColumnProperties: ANSWER_COLUMN_TYPE.TEXT })

/** The submitted answers of a task, one row for each person and unit. Leaves out recalled answers. */
export function createCollectionSummary(store: Store, { InfoGetTaskID, InfoGetTemplateID }: StoredCollectionTask) {
  const asked = findCollectionTemplateColumns(store, InfoGetTemplateID)
  const submitted = new Map(
    store
      .table(collectionTaskRespondents)
      .where({ InfoGetTaskID, SubmitResult: 1 })
      .map((row) => [row.AccountID, row]),
  )
  const rows = store
    .table(collectionUnitAnswers)
    .where({ InfoGetTaskID, IsDeleted: 0 })
    .flatMap((fill): SummaryRow[] => {
      const filler = submitted.get(fill.CreaterID)
      if (!filler) return []
      return [
        {
          填报人: filler.UserName,
          填报单位: filler.OrgName,
          ...Object.fromEntries(unitColumns.map(([title, field]) => [title, fill.unit[field]])),
          ...Object.fromEntries(asked.map(({ IGTDSID, ColumnName }) => [ColumnName, fill.answers[IGTDSID] ?? ''])),
          情况说明: fill.Explanation,
        },
      ]
    })
  const columns = [
    text('填报人'),
    text('填报单位'),
    ...unitColumns.map(([title]) => text(title)),
    ...asked.map(({ ColumnName, ColumnProperties }) => ({ ColumnName, ColumnProperties })),
    text('情况说明'),
  ]
  return { columns, rows }
}

import { action } from '@/app/request/actions'
import { type ParameterSettingExt, ParameterSettingsExtList } from '@/services/dictionaries'
import { sumOf } from '@/utils/decimals'
import { needOf } from './needFormula'
import {
  type InventorySave,
  type Material,
  type MaterialCount,
  type MaterialInventory,
  type MaterialLine,
  SETTINGS,
} from './records'

const inventoryOf = action<{ ProjectID: string; CheckDate: string | null }, MaterialInventory | null>(
  'GetMaterialInventoryResponseModel',
)
const workerCount = action<{ ProjectID: string; IsRework: true; IsDeleted: false }, number | null>(
  'PersonnelRecordGetCount',
)
export const MaterialInventoryBatchSave = action<InventorySave>('MaterialInventoryBatchSave')

/** Days as the server takes them. */
export const slashDay = (day: string) => day.replaceAll('-', '/')

export type CountedMaterial = Material & MaterialCount

/** The materials of which somebody has counted the stock on that day. */
export async function countedMaterials(ProjectID: string, day: string): Promise<CountedMaterial[]> {
  const inventory = await inventoryOf({ ProjectID, CheckDate: slashDay(day) })
  return (inventory?.AntiepidemicMaterialList ?? []).flatMap((material) => {
    const count = inventory!.MaterialInventoryList?.find(
      (entry) => entry.AntiepidemicMaterialID === material.AntiepidemicMaterialID,
    )
    return count && (count.NeedQuantity ?? null) !== null ? [{ ...material, ...count }] : []
  })
}

/** Exact to the last digit: 12.3 less 12 is 0.3. */
export const gapOf = ({ NeedQuantity, StockQuantity }: Pick<MaterialLine, 'NeedQuantity' | 'StockQuantity'>): number =>
  sumOf([NeedQuantity ?? 0, -(StockQuantity ?? 0)]) ?? 0

/** Where there is more than is needed, nothing is missing. */
export const gapText = (gap: number | null) => (gap !== null && gap < 0 ? '——' : String(gap ?? ''))

function lineOf(
  { ParameterExtID, ParameterExtName, ParameterExtValue, Value }: ParameterSettingExt,
  workers: number,
): MaterialLine {
  const need = Value ? needOf(Value, workers) : null
  return {
    AntiepidemicMaterialID: ParameterExtID,
    AntiepidemicMaterialName: ParameterExtName,
    Unit: ParameterExtValue ?? '',
    Value,
    expression: need?.expression ?? null,
    NeedQuantity: need?.need ?? null,
    StockQuantity: null,
  }
}

/** What is needed by the workers who are back. */
export async function neededMaterials(ProjectID: string): Promise<MaterialLine[]> {
  const workers = await workerCount({ ProjectID, IsRework: true, IsDeleted: false })
  const rows = await ParameterSettingsExtList({ ParameterID: SETTINGS.MATERIALS, OrderBy: 'Number asc' })
  return rows.map((row) => lineOf(row, workers ?? 0))
}

const countsAt = async (ProjectID: string, CheckDate: string | null) =>
  (await inventoryOf({ ProjectID, CheckDate }))?.MaterialInventoryList ?? []

/** What was counted on a day. */
export async function stockOfDay(ProjectID: string, day: string) {
  const counts = await countsAt(ProjectID, slashDay(day))
  return { isOfDay: counts.length > 0, counts }
}

/** The stock to begin with on a day: what was counted then, else what was counted last. */
export async function stockToBegin(ProjectID: string, day: string) {
  const found = await stockOfDay(ProjectID, day)
  return found.isOfDay ? found : { ...found, counts: await countsAt(ProjectID, null) }
}

/** The lines that are complete, counted anew. */
export const sentLines = (lines: readonly MaterialLine[]) =>
  lines
    .filter(({ NeedQuantity, StockQuantity }) => NeedQuantity !== null && StockQuantity !== null)
    .map((line, ObjIndex) => ({ ...line, ObjIndex }))

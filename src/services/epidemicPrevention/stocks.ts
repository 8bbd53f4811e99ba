import { serverAction } from '@/app/request/actions'
import { type ParameterSettingExt, ParameterSettingsExtList } from '@/services/dictionaries'
import { sumOfDecimals } from '@/utils/decimals'
import { calculateNeededQuantity } from './needFormula'
import {
  type PreventionInventoryToSave,
  type PreventionMaterial,
  type MaterialStockCount,
  type MaterialInventory,
  type MaterialLine,
  PREVENTION_SETTING_IDS,
} from './records'

const inventoryOf = serverAction<{ ProjectID: string; CheckDate: string | null }, MaterialInventory | null>(
  'GetMaterialInventoryResponseModel',
)
const workerCount = serverAction<{ ProjectID: string; IsRework: true; IsDeleted: false }, number | null>(
  'PersonnelRecordGetCount',
)
export const MaterialInventoryBatchSave = serverAction<PreventionInventoryToSave>('MaterialInventoryBatchSave')

/** Converts "2026-03-09" to "2026/03/09", the format of the server. */
export const dayWithSlashes = (day: string) => day.replaceAll('-', '/')

export type CountedMaterial = PreventionMaterial & MaterialStockCount

/** The materials whose stock was counted on that day. Leaves out counts without a needed quantity. */
export async function readCountedPreventionMaterials(ProjectID: string, day: string): Promise<CountedMaterial[]> {
  const inventory = await inventoryOf({ ProjectID, CheckDate: dayWithSlashes(day) })
  return (inventory?.AntiepidemicMaterialList ?? []).flatMap((material) => {
    const count = inventory!.MaterialInventoryList?.find(
      (entry) => entry.AntiepidemicMaterialID === material.AntiepidemicMaterialID,
    )
    return count && (count.NeedQuantity ?? null) !== null ? [{ ...material, ...count }] : []
  })
}

/** The needed quantity minus the stock, without rounding errors: 12.3 - 12 is 0.3. */
export const missingMaterialQuantity = ({
  NeedQuantity,
  StockQuantity,
}: Pick<MaterialLine, 'NeedQuantity' | 'StockQuantity'>): number =>
  sumOfDecimals([NeedQuantity ?? 0, -(StockQuantity ?? 0)]) ?? 0

/** Shows a dash if the stock is larger than the need. */
export const missingMaterialQuantityText = (gap: number | null) => (gap !== null && gap < 0 ? '——' : String(gap ?? ''))

function lineOf(
  { ParameterExtID, ParameterExtName, ParameterExtValue, Value }: ParameterSettingExt,
  workers: number,
): MaterialLine {
  const need = Value ? calculateNeededQuantity(Value, workers) : null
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

/** Reads all materials. For those with a formula, calculates the quantity for the workers who have returned. */
export async function readPreventionMaterialNeeds(ProjectID: string): Promise<MaterialLine[]> {
  const workers = await workerCount({ ProjectID, IsRework: true, IsDeleted: false })
  const rows = await ParameterSettingsExtList({ ParameterID: PREVENTION_SETTING_IDS.MATERIALS, OrderBy: 'Number asc' })
  return rows.map((row) => lineOf(row, workers ?? 0))
}

const countsAt = async (ProjectID: string, CheckDate: string | null) =>
  (await inventoryOf({ ProjectID, CheckDate }))?.MaterialInventoryList ?? []

/** The stock that was counted on a day; `isOfDay` is false if there was no count. */
export async function readPreventionStockOfDay(ProjectID: string, day: string) {
  const counts = await countsAt(ProjectID, dayWithSlashes(day))
  return { isOfDay: counts.length > 0, counts }
}

/** The stock with which the form starts: the count of that day, or else the last count. */
export async function readPreventionStockOfDayOrLast(ProjectID: string, day: string) {
  const found = await readPreventionStockOfDay(ProjectID, day)
  return found.isOfDay ? found : { ...found, counts: await countsAt(ProjectID, null) }
}

/**
 * Returns the lines that have both a needed and a counted quantity: only these are sent. `ObjIndex` numbers them from
 * 0.
 */
export const stockLinesWithBothQuantities = (lines: readonly MaterialLine[]) =>
  lines
    .filter(({ NeedQuantity, StockQuantity }) => NeedQuantity !== null && StockQuantity !== null)
    .map((line, ObjIndex) => ({ ...line, ObjIndex }))

/*
 * Stores one count of prevention materials per project and day, and reads it back beside the list
 * of materials that can be counted. Saving works out each shortage here instead of taking it from
 * the caller. Reading picks the count of the given day, or the newest one if no day is given. Both
 * start with the project check.
 */
import {
  type PreventionInventoryToSave,
  type MaterialStockCount,
  type MaterialInventory,
  PREVENTION_SETTING_IDS,
} from '../../src/services/epidemicPrevention/records'
import { sumOfDecimals } from '../../src/utils/decimals'
import { throwRefusal, type SignedCall } from '../action'
import { requireProject } from '../company/access'
import { filterRows } from '../company/lists'
import { parameterExtensions } from '../dictionaries/records'
import { defineTable } from '../store/table'

/** What a project had in stock on a day, given as "yyyy/MM/dd". */
interface StockCount {
  StockCountID: string
  ProjectID: string
  CheckDate: string
  entries: MaterialStockCount[]
}

export const preventionStockCounts = defineTable<StockCount>('stockCount', 'StockCountID', { project: 'ProjectID' })

export function readPreventionStock(
  call: SignedCall,
  { ProjectID, CheckDate }: { ProjectID: string; CheckDate: string | null },
): MaterialInventory {
  requireProject(call, ProjectID)
  const { store } = call
  // A null date spreads nothing into the condition, so counts of every day match.
  const counts = store.table(preventionStockCounts).where({ ProjectID, ...(CheckDate && { CheckDate }) })
  // The fixed yyyy/MM/dd form makes text order equal time order, so 2024/10/01 comes before
  // 2024/09/30 here. With no count, the inventory list below is empty.
  const newest = counts.sort((one, other) => other.CheckDate.localeCompare(one.CheckDate))[0]
  const materials = filterRows(
    store.table(parameterExtensions).where({ ParameterID: PREVENTION_SETTING_IDS.MATERIALS }),
    {
      OrderBy: 'Number asc',
    },
  )
  return {
    AntiepidemicMaterialList: materials.map(({ ParameterExtID, ParameterExtName, ParameterExtValue }) => ({
      AntiepidemicMaterialID: ParameterExtID,
      AntiepidemicMaterialName: ParameterExtName,
      Unit: ParameterExtValue,
    })),
    MaterialInventoryList: newest?.entries ?? [],
  }
}

type Quantities = Pick<MaterialStockCount, 'AntiepidemicMaterialID' | 'NeedQuantity' | 'StockQuantity'>

/**
 * Picks named fields, so a shortage sent along is dropped. Need 10 and stock 4 give a lack of 6.
 */
const entryOf = ({ AntiepidemicMaterialID, NeedQuantity, StockQuantity }: Quantities): MaterialStockCount => ({
  AntiepidemicMaterialID,
  NeedQuantity,
  StockQuantity,
  LackQuantity: sumOfDecimals([NeedQuantity, -Number(StockQuantity)]),
})

/** Replaces an earlier count of the project for this day. */
export function savePreventionStock(
  call: SignedCall,
  { ProjectID, CheckDate, DetailList }: Omit<PreventionInventoryToSave, 'DetailList'> & { DetailList: Quantities[] },
): void {
  requireProject(call, ProjectID)
  if (!/^\d{4}\/\d\d\/\d\d$/.test(CheckDate)) throwRefusal('盘点日期格式不正确')
  if (!DetailList?.length) throwRefusal('盘点内容不能为空')
  // Project and day form the ID, so saving the same day again replaces the whole list.
  call.store
    .table(preventionStockCounts)
    .put({ StockCountID: `${ProjectID} ${CheckDate}`, ProjectID, CheckDate, entries: DetailList.map(entryOf) })
}

import {
  type InventorySave,
  type MaterialCount,
  type MaterialInventory,
  SETTINGS,
} from '../../src/services/epidemicPrevention/records'
import { sumOf } from '../../src/utils/decimals'
import { refuse, type SignedCall } from '../action'
import { needProject } from '../company/access'
import { filtered } from '../company/lists'
import { parameterExts } from '../dictionaries/records'
import { defineTable } from '../store/table'

/** What was counted on a day, "yyyy/MM/dd". */
interface StockCount {
  StockCountID: string
  ProjectID: string
  CheckDate: string
  entries: MaterialCount[]
}

export const stockCounts = defineTable<StockCount>('stockCount', 'StockCountID', { project: 'ProjectID' })

export function readStock(
  call: SignedCall,
  { ProjectID, CheckDate }: { ProjectID: string; CheckDate: string | null },
): MaterialInventory {
  needProject(call, ProjectID)
  const { store } = call
  const counts = store.table(stockCounts).where({ ProjectID, ...(CheckDate && { CheckDate }) })
  const newest = counts.sort((one, other) => other.CheckDate.localeCompare(one.CheckDate))[0]
  const materials = filtered(store.table(parameterExts).where({ ParameterID: SETTINGS.MATERIALS }), {
    OrderBy: 'Number asc',
  })
  return {
    AntiepidemicMaterialList: materials.map(({ ParameterExtID, ParameterExtName, ParameterExtValue }) => ({
      AntiepidemicMaterialID: ParameterExtID,
      AntiepidemicMaterialName: ParameterExtName,
      Unit: ParameterExtValue,
    })),
    MaterialInventoryList: newest?.entries ?? [],
  }
}

type Quantities = Pick<MaterialCount, 'AntiepidemicMaterialID' | 'NeedQuantity' | 'StockQuantity'>

const entryOf = ({ AntiepidemicMaterialID, NeedQuantity, StockQuantity }: Quantities): MaterialCount => ({
  AntiepidemicMaterialID,
  NeedQuantity,
  StockQuantity,
  LackQuantity: sumOf([NeedQuantity, -Number(StockQuantity)]),
})

/** A day has one count: a later one takes its place. */
export function saveStock(
  call: SignedCall,
  { ProjectID, CheckDate, DetailList }: Omit<InventorySave, 'DetailList'> & { DetailList: Quantities[] },
): void {
  needProject(call, ProjectID)
  if (!/^\d{4}\/\d\d\/\d\d$/.test(CheckDate)) refuse('盘点日期格式不正确')
  if (!DetailList?.length) refuse('盘点内容不能为空')
  call.store
    .table(stockCounts)
    .put({ StockCountID: `${ProjectID} ${CheckDate}`, ProjectID, CheckDate, entries: DetailList.map(entryOf) })
}

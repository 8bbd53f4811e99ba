import type { InventoryToSave } from '../../../../src/services/epidemicPrevention/records'
import { action } from '../../../action'
import { readStock, saveStock } from '../../../work/preventionStocks'

export const right = '800402'

export const GetMaterialInventoryResponseModel = action<{ ProjectID: string; CheckDate: string | null }>((call) =>
  readStock(call, call.content),
)
export const BatchSave = action<InventoryToSave>((call) => saveStock(call, call.content))

import type { PreventionInventoryToSave } from '../../../../src/services/epidemicPrevention/records'
import { action } from '../../../action'
import { readPreventionStock, savePreventionStock } from '../../../work/preventionStocks'

export const right = '800402'

export const GetMaterialInventoryResponseModel = action<{ ProjectID: string; CheckDate: string | null }>((call) =>
  readPreventionStock(call, call.content),
)
export const BatchSave = action<PreventionInventoryToSave>((call) => savePreventionStock(call, call.content))

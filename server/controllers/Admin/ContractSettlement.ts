import { action } from '../../action'
import { listSettlements, saveSettlement, settlementModel } from '../../work/contractSettlements'

export const Get = action<string>(({ content, store }) => settlementModel(store, content))
export const Create = action(saveSettlement)
export const Update = action(saveSettlement)
export const AppGetPageAuthority = action(listSettlements)

import { action } from '../../action'
import { listSettlements, saveSettlement, readSettlementModel } from '../../work/contractSettlements'

export const Get = action<string>(({ content, store }) => readSettlementModel(store, content))
export const Create = action(saveSettlement)
export const Update = action(saveSettlement)
export const AppGetPageAuthority = action(listSettlements)

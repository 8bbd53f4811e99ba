import { action } from '../../action'
import { countOrders, listOrders } from '../../work/changeOrderLists'
import { completionModel, saveCompletion } from '../../work/changeOrders'

export const GetEngineeringCompleteModel = action<string>(({ content, store }) => completionModel(store, content))
export const Create = action(saveCompletion)
export const Update = action(saveCompletion)
export const GetPageAuthority = action(listOrders('completions'))
export const GetAuthorityCount = action(countOrders('completions'))

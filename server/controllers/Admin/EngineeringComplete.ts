import { action } from '../../action'
import { countChangeOrders, listChangeOrders } from '../../work/changeOrderLists'
import { readCompletionModel, saveCompletion } from '../../work/changeOrders'

export const GetEngineeringCompleteModel = action<string>(({ content, store }) => readCompletionModel(store, content))
export const Create = action(saveCompletion)
export const Update = action(saveCompletion)
export const GetPageAuthority = action(listChangeOrders('completions'))
export const GetAuthorityCount = action(countChangeOrders('completions'))

/** The cost system hears that a completion was saved; here it is the same system. */
export const PullCompleteStatus = action<string>(({ content, store }) => {
  readCompletionModel(store, content)
})

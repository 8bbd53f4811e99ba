import { action } from '../../action'
import { countOrders, listOrders } from '../../work/changeOrderLists'
import { completionModel, saveCompletion } from '../../work/changeOrders'

export const GetEngineeringCompleteModel = action<string>(({ content, store }) => completionModel(store, content))
export const Create = action(saveCompletion)
export const Update = action(saveCompletion)
export const GetPageAuthority = action(listOrders('completions'))
export const GetAuthorityCount = action(countOrders('completions'))

/** The cost system hears that a completion was saved; here it is the same system. */
export const PullCompleteStatus = action<string>(({ content, store }) => {
  completionModel(store, content)
})

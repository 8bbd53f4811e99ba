import { action } from '../../action'
import { countChangeOrders, listChangeOrders } from '../../work/changeOrderLists'
import { readChangeCompletionModel, saveChangeCompletion } from '../../work/changeOrders'

export const GetEngineeringCompleteModel = action<string>(({ content, store }) =>
  readChangeCompletionModel(store, content),
)
export const Create = action(saveChangeCompletion)
export const Update = action(saveChangeCompletion)
export const GetPageAuthority = action(listChangeOrders('completions'))
export const GetAuthorityCount = action(countChangeOrders('completions'))

/** Phones call this to pass a saved completion on to the cost system. The sample server only checks that it exists. */
export const PullCompleteStatus = action<string>(({ content, store }) => {
  readChangeCompletionModel(store, content)
})

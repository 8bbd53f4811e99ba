import { action } from '../../action'
import { contractorInstructions, saveContractorInstructions } from '../../work/changeOrders'

export const List = action<{ EngineeringContactID: string }>(({ content: { EngineeringContactID }, store }) =>
  store.table(contractorInstructions).where({ EngineeringContactID }),
)
export const SaveOrUpdate = action(saveContractorInstructions)

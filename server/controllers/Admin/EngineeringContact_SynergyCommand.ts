import { action } from '../../action'
import { contractorInstructions, saveInstructions } from '../../work/changeOrders'

export const List = action<{ EngineeringContactID: string }>(({ content: { EngineeringContactID }, store }) =>
  store.table(contractorInstructions).where({ EngineeringContactID }),
)
export const SaveOrUpdate = action(saveInstructions)

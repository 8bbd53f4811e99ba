import { action } from '../../action'
import { instructions, saveInstructions } from '../../work/changeOrders'

export const List = action<{ EngineeringContactID: string }>(({ content: { EngineeringContactID }, store }) =>
  store.table(instructions).where({ EngineeringContactID }),
)
export const SaveOrUpdate = action(saveInstructions)

import type { OwnerInstruction } from '../../../src/services/changeOrders/records'
import { action } from '../../action'
import { performOnce } from '../../company/receipts'
import { contractorInstructions, saveContractorInstructions } from '../../work/changeOrders'

export const List = action<{ EngineeringContactID: string }>(({ content: { EngineeringContactID }, store }) =>
  store.table(contractorInstructions).where({ EngineeringContactID }),
)
export const SaveOrUpdate = action<OwnerInstruction[]>((call) => {
  const save = () => saveContractorInstructions(call)
  return performOnce(call, 'instructions', save, { correct: save })
})

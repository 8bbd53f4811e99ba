import { action, paged } from '../../action'
import { contractChanges } from '../../work/contracts'

export const GetOutputPaymentEngineeringContactPage =
  action<{ IncContractID: string; ChangeName: string | null }>(({ content, page, store }) => {
    const { IncContractID, ChangeName } = content
    const changes = store.table(contractChanges).where({ IncContractID })
    return paged(changes.filter(change => change.ChangeName.includes(ChangeName ?? '')), page)
  })

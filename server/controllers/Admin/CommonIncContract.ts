import { action, createPagedResult } from '../../action'
import { incContracts } from '../../work/contracts'
import { addPaidAmountsToContracts } from '../../work/outputPayments'

interface Wish {
  ProjectID: string
  contractName: string | null
  HavePilingImg?: boolean
}

export const GetPageByOrgTypeCostSynergy = action<Wish>(({ content, page, store }) => {
  const { ProjectID, contractName, HavePilingImg } = content
  const contracts = store
    .table(incContracts)
    .where({ ProID: ProjectID })
    .filter(
      (contract) => contract.ContractName.includes(contractName ?? '') && (!HavePilingImg || contract.HavePilingImg),
    )
  const { Items, ...rest } = createPagedResult(contracts, page)
  return { ...rest, Items: addPaidAmountsToContracts(store, Items) }
})

import { action } from '../../action'
import { contractTaxes, incContracts } from '../../work/contracts'

interface Wish {
  ProjectID: string
  ContractName?: string | null
  /** A part of the contract's name. Only used if `ContractName` is missing. */
  ChangeName?: string | null
}

export const GetListByOrgType = action<Wish>(({ content: { ProjectID, ContractName, ChangeName }, store }) =>
  store
    .table(incContracts)
    .where({ ProID: ProjectID })
    .filter((contract) => contract.ContractName.includes(ContractName ?? ChangeName ?? ''))
    .map((IncContract) => ({
      IncContract,
      TaxDetailList: store.table(contractTaxes).where({ BusinessTableID: IncContract.IncContractID }),
    })),
)

/** The contractor of each contract. Leaves out unknown contracts. */
export const GetOrgByIncContractID = action<string[]>(({ content, store }) =>
  (content ?? []).flatMap((id) => {
    const contract = store.table(incContracts).get(id)
    return contract ? [{ IncContractID: id, PartyBID: contract.PartyBID, PartyBName: contract.PartyBName }] : []
  }),
)

import type { IncContract } from '../../src/services/contracts'
import { defineTable, type Viewer } from '../store/table'

export interface StoredContract extends IncContract {
  ProID: string
  HavePilingImg: boolean
}

/** With what the sums of a contract can be taxed. */
export interface ContractTax {
  TaxDetailID: string
  /** The contract. */
  BusinessTableID: string
  TaxCategoryName: string
  TaxRate: number
}

/** The owner and the supervisor see all contracts of a project, a firm its own. */
const seesContract = ({ ProID, PartyBID }: StoredContract, { worksOn, isOfFirm, organisationID }: Viewer) =>
  worksOn(ProID) && (!isOfFirm || PartyBID === organisationID)

export const incContracts = defineTable<StoredContract>('incContract', 'IncContractID', seesContract)
export const contractTaxes = defineTable<ContractTax>('contractTax', 'TaxDetailID', {
  by: 'BusinessTableID',
  of: incContracts,
})

import type { IncContract } from '../../src/services/contracts'
import { defineTable, type Viewer } from '../store/table'

export interface StoredContract extends IncContract {
  ProID: string
  HavePilingImg: boolean
}

/** A tax category and rate that can be chosen for the amounts of a contract. */
export interface ContractTax {
  TaxDetailID: string
  /** ID of the contract. */
  BusinessTableID: string
  TaxCategoryName: string
  TaxRate: number
}

/** The owner and the supervisor see all contracts of their projects, a contractor only his own. */
const seesContract = ({ ProID, PartyBID }: StoredContract, { worksOn, isContractor, organisationID }: Viewer) =>
  worksOn(ProID) && (!isContractor || PartyBID === organisationID)

export const incContracts = defineTable<StoredContract>('incContract', 'IncContractID', seesContract)
export const contractTaxes = defineTable<ContractTax>('contractTax', 'TaxDetailID', {
  by: 'BusinessTableID',
  of: incContracts,
})

import type { IncContract, PilingDeclaration } from '../../src/services/contracts'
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

export interface StoredDeclaration extends PilingDeclaration {
  IncContractID: string
  ProID: string
  /** 1: draft. 2: being confirmed. 4: approved. 255: void. */
  Status: number
  JobStartDate: string
  JobEndDate: string
  ApplyTime: string
  CreaterID: string
}

/** The owner and the supervisor see all contracts of a project, a firm its own. */
const seesContract = ({ ProID, PartyBID }: StoredContract, { worksOn, isOfFirm, organisationID }: Viewer) =>
  worksOn(ProID) && (!isOfFirm || PartyBID === organisationID)

export const incContracts = defineTable<StoredContract>('incContract', 'IncContractID', seesContract)
export const contractTaxes = defineTable<ContractTax>('contractTax', 'TaxDetailID', { by: 'BusinessTableID', of: incContracts })
export const pilingDeclarations = defineTable<StoredDeclaration>('pilingDeclaration', 'PilingApplyID', { by: 'IncContractID', of: incContracts })

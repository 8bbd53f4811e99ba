import type { ContractChange, IncContract, PilingDeclaration } from '../../src/services/contracts'
import { defineTable } from '../store/table'

export interface StoredContract extends IncContract {
  ProID: string
  HavePilingImg: boolean
}

export interface StoredChange extends ContractChange {
  IncContractID: string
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

export const incContracts = defineTable<StoredContract>('incContract', 'IncContractID')
export const contractChanges = defineTable<StoredChange>('contractChange', 'EngineeringContactID')
export const pilingDeclarations = defineTable<StoredDeclaration>('pilingDeclaration', 'PilingApplyID')

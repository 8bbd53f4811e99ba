import { defineTable } from '../store/table'

/** A declaration of the piles that were driven in a construction period. */
export interface PilingApply {
  PilingApplyID: string
  ProID: string
  PilingApplyNo: string
  /** 1: draft. 2: being confirmed. 4: approved. 255: void. */
  Status: number
  JobStartDate: string
  JobEndDate: string
  ApplyTime: string
  CreaterID: string
  [field: string]: unknown
}

/** The monitoring scheme of a foundation pit. */
export interface FoundationPitScheme {
  FoundationPitSchemeID: string
  ProID: string
  /** 1: warning. 2: normal. */
  ObservationState: 1 | 2
  [field: string]: unknown
}

export const pilingApplies = defineTable<PilingApply>('pilingApply', 'PilingApplyID')
export const foundationPitSchemes = defineTable<FoundationPitScheme>('foundationPitScheme', 'FoundationPitSchemeID')

import { defineTable } from '../store/table'

/** The monitoring scheme of a foundation pit. */
export interface FoundationPitScheme {
  FoundationPitSchemeID: string
  ProID: string
  /** 1: warning. 2: normal. */
  ObservationState: 1 | 2
  [field: string]: unknown
}

export const foundationPitSchemes = defineTable<FoundationPitScheme>('foundationPitScheme', 'FoundationPitSchemeID', { project: 'ProID' })

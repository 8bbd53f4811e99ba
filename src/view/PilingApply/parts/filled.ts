import type { PileValues, PilingApplyModel } from '@/services/pilingApply'
import type { PileGroup } from './groups'

/** Of a new declaration, whose piles are gathered anew when its user goes on after a stopped phone. */
interface Filled {
  /** By pile. */
  values: { [PilingAcceptanceID: string]: PileValues }
  /** By diameter. */
  counts: { [PilingRadiusID: string]: PileGroup['ImgCount'] }
}

export interface DeclarationDraft extends PilingApplyModel {
  filled?: Filled
}

export const nothingFilled = (): Filled => ({ values: {}, counts: {} })

export function refill(groups: readonly PileGroup[], { values, counts }: Filled) {
  for (const group of groups) {
    group.ImgCount = counts[group.PilingRadiusID] ?? group.ImgCount
    for (const pile of group.list) pile.extendObj = values[pile.PilingAcceptanceID] ?? pile.extendObj
  }
}

import type { PilingApplyModel, PilingApplyResponse } from '@/services/pilingApply'
import type { PileGroup, ValuedPile } from './groups'

/** Of a new declaration, whose piles are gathered anew when its user goes on after a stopped phone. */
export interface Filled {
  /** Whose piles they are. */
  IncContractID: string | null
  /** By pile: as it was filled in; null for one that was taken out. */
  piles: { [PilingAcceptanceID: string]: ValuedPile | null | undefined }
  /** By diameter. */
  counts: { [PilingRadiusID: string]: PileGroup['ImgCount'] }
}

export interface DeclarationDraft extends PilingApplyModel {
  filled?: Filled
}

export const nothingFilled = (IncContractID: string | null = null): Filled => ({ IncContractID, piles: {}, counts: {} })

/** A declaration that has arrived without an answer holds its piles: nobody offers them, and it goes up with them again. */
export function withFilled(response: PilingApplyResponse, { piles }: Filled): PilingApplyResponse {
  const offered = response.PilingAcceptanceList ?? []
  const known = new Set(offered.map(({ PilingAcceptanceID }) => PilingAcceptanceID))
  const held = Object.values(piles).filter((pile) => pile && !known.has(pile.PilingAcceptanceID))
  return { ...response, PilingAcceptanceList: [...offered, ...(held as ValuedPile[])] }
}

export function refill(groups: readonly PileGroup[], { piles, counts }: Filled) {
  for (const group of groups) {
    group.ImgCount = counts[group.PilingRadiusID] ?? group.ImgCount
    group.list = group.list
      .filter(({ PilingAcceptanceID }) => piles[PilingAcceptanceID] !== null)
      .map((pile) => ({ ...pile, extendObj: piles[pile.PilingAcceptanceID]?.extendObj ?? pile.extendObj }))
  }
}

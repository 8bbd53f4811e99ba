import type {
  DeclaredPile,
  PileValues,
  PilingApplyDetail,
  PilingApplyItem,
  PilingApplyResponse,
} from '@/services/pilingApply'
import { dayText, groupBy } from '@/utils'

/** Without values it still awaits them. */
export type ValuedPile = DeclaredPile & { extendObj: PileValues | null }

/** The piles of one type and one diameter. */
export interface PileGroup {
  PilingTypeID: string
  PilingTypeName: string
  PilingRadiusID: string
  PilingRadiusName: string
  /** How many the drawings show. */
  ImgCount: string | number | null
  PilingApplyItemID: string | null
  list: ValuedPile[]
  /** As they came: one that was taken out and put back awaits its values, with which its photos come back. */
  allSubList: readonly ValuedPile[]
}

const isWhole = (id: string) => /^(0|[1-9]\d*)$/.test(id)

/** Ids that are numbers come first, by their value; the others in the order in which they appear. */
function inOrder<Row>(groups: Map<string, Row[]>): Row[][] {
  const entries = [...groups]
  const numbers = entries.filter(([id]) => isWhole(id)).sort(([one], [other]) => Number(one) - Number(other))
  return [...numbers, ...entries.filter(([id]) => !isWhole(id))].map(([, rows]) => rows)
}

/** By pile. One whose type has nothing to fill in has an empty set of values. */
function recordedValues(rows: readonly PilingApplyDetail[] | null): Map<string, PileValues> {
  const values = new Map<string, PileValues>()
  for (const { PilingAcceptanceID, ParameterExtID, ParameterExtName, ParameterExtValue } of rows ?? []) {
    const known = values.get(PilingAcceptanceID) ?? {}
    if (ParameterExtID) known[ParameterExtID] = { name: ParameterExtName ?? '', value: ParameterExtValue ?? '' }
    values.set(PilingAcceptanceID, known)
  }
  return values
}

function groupOf(list: ValuedPile[], counts: ReadonlyMap<string, PilingApplyItem>): PileGroup {
  const { PilingTypeID, PilingTypeName, PilingRadiusID, PilingRadiusName } = list[0]!
  const { ImgCount = null, PilingApplyItemID = null } = counts.get(PilingRadiusID) ?? {}
  const allSubList = list.map((pile) => ({ ...pile }))
  return {
    PilingTypeID,
    PilingTypeName,
    PilingRadiusID,
    PilingRadiusName,
    ImgCount,
    PilingApplyItemID,
    list,
    allSubList,
  }
}

type Piles = Omit<PilingApplyResponse, 'PilingApplyModel'>

/** The piles of a declaration by type and diameter, with what was filled in for each. */
export function groupPiles({ PilingAcceptanceList, PilingApplyDetailList, PilingApplyItemList }: Piles): PileGroup[] {
  const values = recordedValues(PilingApplyDetailList)
  const counts = new Map((PilingApplyItemList ?? []).map((count) => [count.ParameterExtID, count]))
  const piles = (PilingAcceptanceList ?? []).map((pile) => ({
    ...pile,
    ApplyTime: dayText(pile.ApplyTime),
    extendObj: values.get(pile.PilingAcceptanceID) ?? null,
  }))
  return inOrder(groupBy(piles, ({ PilingTypeID }) => PilingTypeID))
    .flatMap((ofType) => inOrder(groupBy(ofType, ({ PilingRadiusID }) => PilingRadiusID)))
    .map((list) => groupOf(list, counts))
}

/** Thousands of values have just been read from their text: to order them is a task of its own, so that taps come through. */
export async function groupInTurn(response: Piles): Promise<PileGroup[]> {
  await new Promise((resolve) => {
    setTimeout(resolve)
  })
  return groupPiles(response)
}

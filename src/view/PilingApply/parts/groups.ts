import type {
  DeclaredPile,
  FilledInValues,
  PilingApplyDetail,
  PilingApplyItem,
  PilingApplyResponse,
} from '@/services/pilingApply'
import { dayText, groupBy } from '@/utils'

/** A pile with its filled-in values. `extendObj` is null until the user has filled them in. */
export type ValuedPile = DeclaredPile & { extendObj: FilledInValues | null }

/** The piles of one type and one diameter. */
export interface PileGroup {
  PilingTypeID: string
  PilingTypeName: string
  PilingRadiusID: string
  PilingRadiusName: string
  /** Number of piles in the drawings. */
  ImgCount: string | number | null
  /** The server already has a number of piles in the drawings. */
  isCountStored: boolean
  /** The user has typed `ImgCount` in this form. */
  isCountTyped: boolean
  PilingApplyItemID: string | null
  list: ValuedPile[]
  /** All piles as they were loaded. A removed pile is added again from here, without the values entered since. */
  allSubList: readonly ValuedPile[]
}

const isWhole = (id: string) => /^(0|[1-9]\d*)$/.test(id)

/** Sorts groups by their ids: first the numeric ids, by value, then the others in the order in which they appear. */
function inOrder<Row>(groups: Map<string, Row[]>): Row[][] {
  const entries = [...groups]
  const numbers = entries.filter(([id]) => isWhole(id)).sort(([one], [other]) => Number(one) - Number(other))
  return [...numbers, ...entries.filter(([id]) => !isWhole(id))].map(([, rows]) => rows)
}

/** The filled-in values by the id of their pile. A declared pile without fields has an empty object. */
function recordedValues(rows: readonly PilingApplyDetail[] | null): Map<string, FilledInValues> {
  const values = new Map<string, FilledInValues>()
  for (const { PilingAcceptanceID, ParameterExtID, ParameterExtName, ParameterExtValue } of rows ?? []) {
    const known = values.get(PilingAcceptanceID) ?? {}
    if (ParameterExtID) known[ParameterExtID] = { name: ParameterExtName ?? '', value: ParameterExtValue ?? '' }
    values.set(PilingAcceptanceID, known)
  }
  return values
}

function groupOf(
  list: ValuedPile[],
  counts: ReadonlyMap<string, PilingApplyItem>,
  before: readonly PileGroup[],
): PileGroup {
  const { IncContractID, PilingTypeID, PilingTypeName, PilingRadiusID, PilingRadiusName } = list[0]!
  const { ImgCount = null, PilingApplyItemID = null } = counts.get(PilingRadiusID) ?? {}
  const former = before.find(
    (group) => group.PilingRadiusID === PilingRadiusID && group.allSubList[0]!.IncContractID === IncContractID,
  )
  const allSubList = list.map((pile) => ({ ...pile }))
  return {
    PilingTypeID,
    PilingTypeName,
    PilingRadiusID,
    PilingRadiusName,
    ImgCount: former?.ImgCount || ImgCount,
    isCountStored: Boolean(ImgCount),
    isCountTyped: former?.isCountTyped ?? false,
    PilingApplyItemID,
    list,
    allSubList,
  }
}

type Piles = Omit<PilingApplyResponse, 'PilingApplyModel'>

/** The piles whose values have been filled in, by their ids. */
export const filledInPiles = (groups: readonly PileGroup[]): Map<string, ValuedPile> =>
  new Map(
    groups.flatMap(({ list }) =>
      list.filter(({ extendObj }) => extendObj).map((pile) => [pile.PilingAcceptanceID, pile]),
    ),
  )

/**
 * Groups the piles of a declaration by type and diameter, and adds their filled-in values. Values and counts that the
 * form already has, in the groups `before`, stay.
 */
export function groupDeclaredPiles(
  { PilingAcceptanceList, PilingApplyDetailList, PilingApplyItemList }: Piles,
  before: readonly PileGroup[] = [],
): PileGroup[] {
  const values = recordedValues(PilingApplyDetailList)
  const counts = new Map((PilingApplyItemList ?? []).map((count) => [count.ParameterExtID, count]))
  const filledIn = filledInPiles(before)
  const piles = (PilingAcceptanceList ?? []).map(
    (pile) =>
      filledIn.get(pile.PilingAcceptanceID) ?? {
        ...pile,
        ApplyTime: dayText(pile.ApplyTime),
        extendObj: values.get(pile.PilingAcceptanceID) ?? null,
      },
  )
  return inOrder(groupBy(piles, ({ PilingTypeID }) => PilingTypeID))
    .flatMap((ofType) => inOrder(groupBy(ofType, ({ PilingRadiusID }) => PilingRadiusID)))
    .map((list) => groupOf(list, counts, before))
}

/** Groups the piles in a later task: after parsing thousands of values, the page has to handle waiting taps first. */
export async function groupDeclaredPilesLater(response: Piles, before?: readonly PileGroup[]): Promise<PileGroup[]> {
  await new Promise((resolve) => {
    setTimeout(resolve)
  })
  return groupDeclaredPiles(response, before)
}

import { layOverNewest } from '@/components/form/newest'
import { lastEditor } from '@/services/edits'
import { type CheckItemNode, layResults, MEASURING, type ScoredClass } from '@/services/specialInspection'
import { type IdOf, isSame, layOver } from '@/utils/threeWay'
import { childInfo } from './classes'
import { type BatchPhoto, photoAt } from './openBatch'

/** What somebody has measured of one item. */
export interface Result {
  Total?: number
  Burst?: number | null
  photos: BatchPhoto[]
}

/** A result that went up, perhaps without an answer. */
interface Attempt {
  before: Result
  entered: Result
  joined: Result
}

interface Joined {
  now: Result
  values: Result
  /** Of two results his own one counts; otherwise hers stands in the values, with what he has changed beside it. */
  isOwn: boolean
}

/** The user goes on with the grid of photos. */
const asItIs = (result: Result): Result => ({ ...result, photos: [...result.photos] })

/** They mean nothing without each other. */
const together = ['Total', 'Burst'] as const

type Item = Pick<CheckItemNode, 'obj'> & Partial<CheckItemNode>

export const resultOf = ({ Total, Burst, Imgs }: Partial<CheckItemNode>): Result => ({
  Total,
  Burst,
  photos: (Imgs ?? []).map(({ FileUrl }) => photoAt(FileUrl)),
})

/**
 * Lays a measurement over that of a colleague who has measured the item since the page read it: her photos stay, and of two
 * results the user chooses one. Null where he wants to look first.
 */
export function useNewestResults() {
  const attempts = new Map<string, Attempt>()

  return async (place: ScoredClass, item: Item, measured: Result, before = resultOf(item)): Promise<Joined | null> => {
    const { InspectionBatchID, InspectionTemplateChildID } = place
    const id = item.obj.InspectionCheckItemID
    const earlier = attempts.get(id)
    // After an answer the page begins with another result.
    const last = earlier && isSame(earlier.before, before) ? earlier : undefined
    // What the last attempt has taken over from a colleague stands on no page yet.
    const idOf: IdOf = ({ FileUrl, source }) => FileUrl ?? source
    const mine = last ? layOver(last.entered, measured, last.joined, { idOf, together }).value : measured
    let editor = {}

    async function read() {
      const results = await childInfo({ InspectionBatchID, InspectionTemplateChildID })
      const known = results.InspectionBatchMeasureDetailList?.find((each) => each.InspectionCheckItemID === id)
      editor = lastEditor(known ?? {})
      const now = { title: '', index: '', obj: { ...item.obj }, children: [] }
      layResults([now], MEASURING, results)
      return resultOf(now)
    }

    const joined = await layOverNewest(before, mine, { read, together, changed: () => editor }, last?.joined)
    if (!joined) return null
    const isOwn = together.every((field) => isSame(joined.values[field], mine[field]))
    if (isOwn) attempts.set(id, { before, entered: asItIs(measured), joined: asItIs(joined.values) })
    return { ...joined, isOwn }
  }
}

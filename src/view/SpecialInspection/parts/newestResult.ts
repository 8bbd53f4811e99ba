import { mergeIntoNewestRecord } from '@/components/form/newest'
import { lastEditorAndTime } from '@/services/edits'
import {
  type CheckItemNode,
  applyResultsToCheckItems,
  MEASURED_SCORING_TYPE,
  type ScoredClass,
} from '@/services/specialInspection'
import { type EntryIdReader, isSameContent, mergeThreeWay } from '@/utils/threeWay'
import { readInspectionClassResults } from './classes'
import { type InspectionBatchPhoto, batchPhotoFromAddress } from './openBatch'

export interface ItemMeasurement {
  Total?: number
  Burst?: number | null
  photos: InspectionBatchPhoto[]
}

/** A measurement that was sent, perhaps without a response. */
interface Attempt {
  before: ItemMeasurement
  entered: ItemMeasurement
  joined: ItemMeasurement
}

interface Joined {
  now: ItemMeasurement
  values: ItemMeasurement
  /** Whether the user's numbers count. If not, `values` holds the colleague's numbers with the merged photos. */
  isOwn: boolean
}

/** Copies the photos, too: the user may change their list later. */
const copyOf = (result: ItemMeasurement): ItemMeasurement => ({ ...result, photos: [...result.photos] })

/** Fields that are always taken from the same measurement. */
const together = ['Total', 'Burst'] as const

type Item = Pick<CheckItemNode, 'obj'> & Partial<CheckItemNode>

export const measurementOfItem = ({ Total, Burst, Imgs }: Partial<CheckItemNode>): ItemMeasurement => ({
  Total,
  Burst,
  photos: (Imgs ?? []).map(({ FileUrl }) => batchPhotoFromAddress(FileUrl)),
})

/**
 * Returns a function that merges a measurement with one that a colleague has saved since the page read the item. Photos
 * added by either stay. If the numbers differ, the user chooses which ones to keep. The function returns null if he
 * wants to check first.
 */
export function useMeasurementMerging() {
  const attempts = new Map<string, Attempt>()

  return async (
    place: ScoredClass,
    item: Item,
    measured: ItemMeasurement,
    before = measurementOfItem(item),
  ): Promise<Joined | null> => {
    const { InspectionBatchID, InspectionTemplateChildID } = place
    const id = item.obj.InspectionCheckItemID
    const earlier = attempts.get(id)
    // Ignores the last attempt if the page has got a new result since.
    const last = earlier && isSameContent(earlier.before, before) ? earlier : undefined
    // Adds a colleague's changes that the last attempt to save has merged: the page doesn't show them yet.
    const idOf: EntryIdReader = ({ FileUrl, source }) => FileUrl ?? source
    const mine = last ? mergeThreeWay(last.entered, measured, last.joined, { idOf, together }).value : measured
    let editor = {}

    async function read() {
      const results = await readInspectionClassResults({ InspectionBatchID, InspectionTemplateChildID })
      const known = results.InspectionBatchMeasureDetailList?.find((each) => each.InspectionCheckItemID === id)
      editor = lastEditorAndTime(known ?? {})
      const now = { title: '', index: '', obj: { ...item.obj }, children: [] }
      applyResultsToCheckItems([now], MEASURED_SCORING_TYPE, results)
      return measurementOfItem(now)
    }

    const joined = await mergeIntoNewestRecord(before, mine, { read, together, lastEditor: () => editor }, last?.joined)
    if (!joined) return null
    const isOwn = together.every((field) => isSameContent(joined.values[field], mine[field]))
    if (isOwn) attempts.set(id, { before, entered: copyOf(measured), joined: copyOf(joined.values) })
    return { ...joined, isOwn }
  }
}

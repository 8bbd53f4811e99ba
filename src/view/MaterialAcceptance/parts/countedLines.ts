import { isOffline } from '@/app/online'
import { refusalOf } from '@/app/request'
import { whileWaiting } from '@/components/waiting'
import {
  getMaterialAcceptanceDetail,
  happenedToBatch,
  type MaterialAcceptanceItem,
  MATERIAL_STATUS,
  seenTracks,
} from '@/services/materialAcceptance'
import { lastByOthers, Overtaken } from '@/sync/seen'
import { isSame } from '@/utils/threeWay'
import { UserError } from '@/utils/userError'
import { pastOf, type ShownMaterial, withReceived } from './materialRecord'

type Line = ShownMaterial['items'][number]

const idOf = ({ MaterialAcceptanceItemID }: MaterialAcceptanceItem) => MaterialAcceptanceItemID

/** What somebody has counted stays with its line, as far as so much is still to come. */
export function layCounts(seen: readonly Line[], counted: readonly Line[], now: readonly Line[]): Line[] {
  const find = (lines: readonly Line[], line: Line) => lines.find((other) => idOf(other) === idOf(line))
  return now.map((line) => {
    const [before, own] = [find(seen, line), find(counted, line)]
    if (!before || !own || own.ReceiptNumber === before.ReceiptNumber) return { ...line }
    return { ...line, ReceiptNumber: Math.min(own.ReceiptNumber, Number(line.EntryNumber) || Infinity) }
  })
}

/**
 * Whoever counts by lines that a colleague has changed meanwhile sees them as they are, and confirms those. So he does where a
 * batch of which he had no answer was sent back to him.
 */
export async function refuseOldLines(record: ShownMaterial): Promise<void> {
  if (isOffline()) return
  const found = await whileWaiting(() => getMaterialAcceptanceDetail(record.model.MaterialAcceptanceID)).catch(
    (error: unknown) => {
      // Sending tells what has become of it.
      if (refusalOf(error)) return null
      throw error
    },
  )
  if (found?.MaterialAcceptanceModel.Status !== MATERIAL_STATUS.ARRIVAL) return
  const now = withReceived(found.MaterialAcceptanceModel, found.ItemList)
  const past = pastOf(found.TrackList)
  const news = seenTracks(past.tracks) !== seenTracks(record.tracks) && lastByOthers(happenedToBatch(past.tracks))
  if (!news && isSame(now, record.seen)) return
  Object.assign(record, { ...past, items: layCounts(record.seen, record.items, now), seen: now })
  if (news) throw new Overtaken(news)
  throw new UserError(`${found.MaterialAcceptanceModel.UpdateName || '其他人'}修改了材料明细，请核对后再提交`)
}

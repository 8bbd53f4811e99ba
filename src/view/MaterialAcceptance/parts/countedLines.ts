import { isOffline } from '@/app/online'
import { refusalOf } from '@/app/request'
import { whileWaiting } from '@/native/waiting'
import {
  getMaterialAcceptanceDetail,
  happenedToBatch,
  MATERIAL_STATUS,
  seenTracks,
} from '@/services/materialAcceptance'
import { lastByOthers, Overtaken } from '@/sync/seen'
import { isSame } from '@/utils/threeWay'
import { UserError } from '@/utils/userError'
import { layCounts, pastOf, type ShownMaterial, withReceived } from './materialRecord'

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
  Object.assign(record, { ...past, items: layCounts(record, now), seen: now })
  if (news) throw new Overtaken(news)
  throw new UserError(`${found.MaterialAcceptanceModel.UpdateName || '其他人'}修改了材料明细，请核对后再提交`)
}

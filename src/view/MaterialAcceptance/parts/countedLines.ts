import { isOffline } from '@/app/online'
import { refusalOf } from '@/app/request'
import { runWithWaitingLayer } from '@/native/waiting'
import {
  getMaterialAcceptanceDetail,
  eventsOfMaterialBatch,
  MATERIAL_STATUS,
  lastSeenMaterialBatchEventId,
} from '@/services/materialAcceptance'
import { findOvertakingEvent, ChangedByOthersError } from '@/sync/seen'
import { isSameContent } from '@/utils/threeWay'
import { UserError } from '@/utils/userError'
import {
  enterCountedQuantities,
  findCountedQuantities,
  buildMaterialBatchHistory,
  type ShownMaterialBatch,
  addReceivedQuantities,
} from './materialRecord'

/**
 * Throws if another user has changed the lines or taken a step since `record` was loaded. Updates `record` first, so
 * that the user can check it and confirm again. Does nothing offline.
 */
export async function assertMaterialLinesUnchanged(record: ShownMaterialBatch): Promise<void> {
  if (isOffline()) return
  const batch = await runWithWaitingLayer(() => getMaterialAcceptanceDetail(record.model.MaterialAcceptanceID)).catch(
    (error: unknown) => {
      // If the server refuses to show the batch, it will also refuse the arrival, with a reason for the user.
      if (refusalOf(error)) return null
      throw error
    },
  )
  if (batch?.MaterialAcceptanceModel.Status !== MATERIAL_STATUS.ARRIVAL) return
  const now = addReceivedQuantities(batch)
  const past = buildMaterialBatchHistory(batch.TrackList)
  const happened = eventsOfMaterialBatch(past.tracks)
  const news = findOvertakingEvent({ happened }, lastSeenMaterialBatchEventId(record.tracks))
  if (!news && isSameContent(now, record.seen)) return
  Object.assign(record, { ...past, items: enterCountedQuantities(now, findCountedQuantities(record)), seen: now })
  if (news) throw new ChangedByOthersError(news)
  throw new UserError(`${batch.MaterialAcceptanceModel.UpdateName || '其他人'}修改了材料明细，请核对后再提交`)
}

import { logFailure } from '@/app/failureLog'
import { momentOf, timeText } from '@/utils'
import { pause } from '@/utils/pause'
import { SupervisorLogGet } from './lists'
import { STATION_STATUS, type SupervisorLog } from './records'

/** In ms: the record has arrived, and its user doesn't wait long for a word about it. */
const PATIENCE = 3000

/** How the watch stands, where that isn't what the other one has sent. */
function differenceTo(now: SupervisorLog, { IsCompleted, HandoverID, CompleteTime, Remark }: SupervisorLog): string {
  const Status = Number(now.Status)
  if (Status === STATION_STATUS.COMPLETED) {
    if (!IsCompleted) return '已提交，但旁站已由他人完成，无需交接'
    const isOwn = momentOf(now.CompleteTime) === momentOf(CompleteTime) && (now.Remark ?? '') === (Remark ?? '')
    return isOwn
      ? ''
      : `已提交，但旁站已由他人于${timeText(now.CompleteTime, 'MM-dd hh:mm')}完成，您填写的完成时间和说明未生效`
  }
  const isSame = Status !== STATION_STATUS.HANDED_OVER || (!IsCompleted && now.HandoverID === HandoverID)
  return isSame ? '' : `已提交，但旁站已由他人交接给${now.HandoverName}${IsCompleted ? '，您的完成未生效' : ''}`
}

/**
 * Of two people who end a watch, the first one counts. Tells the other how it has ended; null where it did as he has sent it,
 * or nobody can tell. A record that comes again after a lost answer may have been the first one, so that nothing is said
 * of a handover but how the watch stands.
 */
export async function otherEnd(sent: SupervisorLog) {
  if (!sent.SupervisorLogID) return null
  const found = await Promise.race([SupervisorLogGet(sent.SupervisorLogID), pause(PATIENCE)]).catch(logFailure)
  const text = found && differenceTo(found.SupervisorLog, sent)
  return text ? { text, found } : null
}

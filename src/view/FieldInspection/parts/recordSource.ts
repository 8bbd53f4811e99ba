import { EventUtil } from '@/app/events'
import { refusalOf } from '@/app/request'
import { type ProblemRecord, ProblemRecordService } from '@/services/checkProblems'

/** In ms. Where the network is too weak for an answer, the phone's own copy is better than none. */
const PATIENCE = 4000

export interface FoundRecord extends ProblemRecord {
  /** By the server; otherwise it is the phone's copy. */
  isAnswered: boolean
}

const patience = () => new Promise<null>((resolve) => setTimeout(() => resolve(null), PATIENCE))

const isOffline = () => EventUtil.NETWORK.NOW === EventUtil.NETWORK.OFFLINE

/** Null when the server can't be reached. */
async function askServer(CheckProblemID: string): Promise<FoundRecord | null> {
  if (isOffline()) return null
  try {
    return { ...await ProblemRecordService.GetSingleCheckProblem(CheckProblemID), isAnswered: true }
  } catch (error) {
    if (refusalOf(error)) throw error
    return null
  }
}

/** What is on the phone: the copy, or without a network what the page has `shown` so far. */
async function ownRecord(CheckProblemID: string, shown?: ProblemRecord): Promise<ProblemRecord | null> {
  const copy = await ProblemRecordService.storedRecord(CheckProblemID)
  return copy ?? (shown && isOffline() ? ProblemRecordService.continued(shown) : null)
}

/** The server's record, or the phone's own when no answer comes in time; `late` gets one that comes after all. */
export async function findRecord(
  CheckProblemID: string, late: (record: FoundRecord) => void, shown?: ProblemRecord,
): Promise<FoundRecord> {
  const asking = askServer(CheckProblemID)
  const answer = await Promise.race([asking, patience()])
  if (answer) return answer
  const own = await ownRecord(CheckProblemID, shown)
  if (own) {
    void asking.then((record) => { if (record) late(record) }, () => undefined)
    return { ...own, isAnswered: false }
  }
  const record = await asking
  if (!record) throw new Error(`no record of ${CheckProblemID}`)
  return record
}

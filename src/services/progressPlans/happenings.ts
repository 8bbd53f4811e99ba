import { signedInUser } from '@/app/permissions'
import { assertNoNewEvents, type RecordEvent, lastSeenEventId } from '@/sync/seen'
import { GetSingleScheduleItemDetails, type ShownNodeRecording } from '.'
import { canExamine, canReport } from './rules'
import { planNodeRecordingLabel } from './states'

const eventOf = (recording: ShownNodeRecording): RecordEvent => ({
  ...recording,
  id: recording.ScheduleItemRecordingID,
  kind: planNodeRecordingLabel(recording),
  text: recording.Content,
  pictures: recording.pictures.map(({ path }) => path),
})

export const lastSeenRecordingId = (recordings: readonly ShownNodeRecording[]): string =>
  lastSeenEventId(recordings.map(eventOf))

/**
 * Returns a check that throws if another user has reported or decided on the node since `seen`. It passes if the user
 * may not act on the node any more: the server then refuses his step itself.
 */
const assertNodeSeen =
  (mayAct: typeof canReport) =>
  (id: string, seen?: string): Promise<void> =>
    assertNoNewEvents(seen, async () => {
      const { node, recordings } = await GetSingleScheduleItemDetails(id)
      return mayAct(node, signedInUser()?.ID) ? recordings.map(eventOf) : null
    })

export const assertNodeUnchangedBeforeReport = assertNodeSeen(canReport)
export const assertNodeUnchangedBeforeDecision = assertNodeSeen(canExamine)

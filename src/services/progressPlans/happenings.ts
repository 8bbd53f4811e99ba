import { signedInUser } from '@/app/permissions'
import { assertNoNewEvents, type RecordEvent, lastSeenEventId } from '@/sync/seen'
import { GetSingleScheduleItemDetails, type ShownRecording } from '.'
import { canExamine, canReport } from './rules'
import { recordingLabel } from './states'

const eventOf = (recording: ShownRecording): RecordEvent => ({
  ...recording,
  id: recording.ScheduleItemRecordingID,
  kind: recordingLabel(recording),
  text: recording.Content,
  pictures: recording.pictures.map(({ path }) => path),
})

export const lastSeenRecordingId = (recordings: readonly ShownRecording[]): string =>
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

export const assertNoNewsBeforeReport = assertNodeSeen(canReport)
export const assertNoNewsBeforeDecision = assertNodeSeen(canExamine)

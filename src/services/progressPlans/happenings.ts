import { signedInUser } from '@/app/permissions'
import { assertNoNewEvents, assertNotOvertaken, type RecordEvent, lastSeenEventId } from '@/sync/seen'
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
 * Returns a check that throws if another user has reported or decided on the node since `seen`, or if his last step
 * leaves none for this user.
 */
const assertNodeSeen =
  (mayAct: typeof canReport) =>
  (id: string, seen?: string): Promise<void> =>
    assertNoNewEvents(seen, async () => {
      const { node, recordings } = await GetSingleScheduleItemDetails(id)
      const happened = recordings.map(eventOf)
      if (mayAct(node, signedInUser()?.ID)) return happened
      assertNotOvertaken(happened, { seen })
      return null
    })

export const assertNodeUnchangedBeforeReport = assertNodeSeen(canReport)
export const assertNodeUnchangedBeforeDecision = assertNodeSeen(canExamine)

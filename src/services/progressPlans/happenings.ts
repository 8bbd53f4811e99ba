import { signedInUser } from '@/app/permissions'
import { assertStepNotLate, type RecordEvent, lastSeenEventId } from '@/sync/seen'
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

/** Returns a check that throws if the user's report or decision is late (see `assertStepNotLate`). */
const createNodeCheck =
  (mayAct: typeof canReport) =>
  (id: string, seen?: string): Promise<void> =>
    assertStepNotLate(seen, async () => {
      const { node, recordings } = await GetSingleScheduleItemDetails(id)
      return { happened: recordings.map(eventOf), allowsStep: mayAct(node, signedInUser()?.ID) }
    })

export const assertReportNotLate = createNodeCheck(canReport)
export const assertReviewNotLate = createNodeCheck(canExamine)

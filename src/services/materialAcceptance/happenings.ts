import { ENUMS } from '@/config/enums'
import { type RecordEvent, lastSeenEventId } from '@/sync/seen'
import type { MaterialTrack } from './records'
import { isLaboratoryTestResult } from './rules'

const eventOf = ({ TrackingModel: step, ImageList }: MaterialTrack): RecordEvent => ({
  ...step,
  // Servers may send steps without ids.
  id: [step.CreaterName, step.CreateTime, step.MaterialAcceptanceType].join(),
  text: step.Content,
  kind: ENUMS.MATERIAL_ACCEPTANCE_TRACK_STATUS[step.MaterialAcceptanceType] ?? { text: '处理' },
  pictures: (ImageList ?? []).map(({ FileUrl }) => FileUrl),
})

/**
 * Returns only test results if `inLaboratory` is set, otherwise only steps on site: a new test result doesn't
 * invalidate an open form for a step on site.
 */
export const eventsOfMaterialBatch = (tracks: readonly MaterialTrack[], inLaboratory = false): RecordEvent[] =>
  tracks.filter((track) => isLaboratoryTestResult(track) === inLaboratory).map(eventOf)

export const lastSeenMaterialBatchEventId = (tracks: readonly MaterialTrack[], inLaboratory = false): string =>
  lastSeenEventId(eventsOfMaterialBatch(tracks, inLaboratory))

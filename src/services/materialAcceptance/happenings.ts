import { ENUMS } from '@/config/enums'
import { type Happening, seenOf } from '@/sync/seen'
import type { MaterialTrack } from './records'
import { isTestResult } from './rules'

const happeningOf = ({ TrackingModel: step, ImageList }: MaterialTrack): Happening => ({
  ...step,
  // Some servers send steps without ids: the person, the time and the kind of step then identify a step.
  id: step.MaterialAcceptanceTrackingID ?? [step.CreaterName, step.CreateTime, step.MaterialAcceptanceType].join(),
  text: step.Content,
  kind: ENUMS.MATERIAL_ACCEPTANCE_TRACK_STATUS[step.MaterialAcceptanceType] ?? { text: '处理' },
  pictures: (ImageList ?? []).map(({ FileUrl }) => FileUrl),
})

/**
 * Returns either the test results or the steps on site: both go on side by side, so a new step on site doesn't concern
 * the laboratory.
 */
export const happenedToBatch = (tracks: readonly MaterialTrack[], inLaboratory = false): Happening[] =>
  tracks.filter((track) => isTestResult(track) === inLaboratory).map(happeningOf)

export const seenTracks = (tracks: readonly MaterialTrack[], inLaboratory = false): string =>
  seenOf(happenedToBatch(tracks, inLaboratory))

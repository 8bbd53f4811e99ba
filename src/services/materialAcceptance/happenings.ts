import { ENUMS } from '@/config/enums'
import { type Happening, seenOf } from '@/sync/seen'
import type { MaterialTrack } from './records'
import { isTestResult } from './rules'

const happeningOf = ({ TrackingModel: step, ImageList }: MaterialTrack): Happening => ({
  ...step,
  // A server may give its steps no ids: two of one kind by one person at one time are the same.
  id: step.MaterialAcceptanceTrackingID ?? [step.CreaterName, step.CreateTime, step.MaterialAcceptanceType].join(),
  text: step.Content,
  kind: ENUMS.MATERIAL_ACCEPTANCE_TRACK_STATUS[step.MaterialAcceptanceType] ?? { text: '处理' },
  pictures: (ImageList ?? []).map(({ FileUrl }) => FileUrl),
})

/** The laboratory tests a batch while it is checked on site: neither waits for the other, so each counts what happened to it alone. */
export const happenedToBatch = (tracks: readonly MaterialTrack[], inLaboratory = false): Happening[] =>
  tracks.filter((track) => isTestResult(track) === inLaboratory).map(happeningOf)

export const seenTracks = (tracks: readonly MaterialTrack[], inLaboratory = false): string =>
  seenOf(happenedToBatch(tracks, inLaboratory))

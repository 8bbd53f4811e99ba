import { comparablePhotoAddress } from '@/native/transfers/onTheWay'
import type { RecordEvent } from '@/sync/seen'
import type { AcceptanceFormPoint } from './form'
import type { AcceptanceLogEntry } from './records'
import { acceptanceLogTypeLabels } from './states'

export const acceptanceEvents = (log: readonly AcceptanceLogEntry[]): RecordEvent[] =>
  log.map(({ ID, LogType, Content, ...entry }) => ({
    ...entry,
    id: ID,
    kind: acceptanceLogTypeLabels[LogType] ?? { text: '处理' },
    text: Content,
  }))

/**
 * Adds the user's unsent results (from `begun`) to the server's current check points. Leaves out photos and texts that
 * the server already has from an attempt whose response was lost.
 */
export function addUnsentPointResults(
  points: readonly AcceptanceFormPoint[],
  begun: readonly AcceptanceFormPoint[],
): AcceptanceFormPoint[] {
  const arrived = new Set(
    points
      .flatMap(({ list }) => list)
      .flatMap(({ ProcessAcceptancePointImgList: images }) => (images ?? []).map(comparablePhotoAddress)),
  )
  return points.map((point) => {
    const own = begun
      .find(({ AcceptancePointID }) => AcceptancePointID === point.AcceptancePointID)
      ?.list.find(({ ProcessAcceptancePointModel }) => !ProcessAcceptancePointModel.ID)
    if (!own) return point
    const { ProcessAcceptancePointModel: model, ProcessAcceptancePointImgList: images } = own
    const ImgList = (images ?? []).filter((photo) => !arrived.has(comparablePhotoAddress(photo)))
    // Results are only sent with a photo. So if none of the photos has arrived, the text hasn't either.
    const hasArrived = ImgList.length < (images ?? []).length
    const isKnown =
      hasArrived &&
      point.list.some(
        ({ ProcessAcceptancePointModel: { CreaterID, Directions } }) =>
          CreaterID === model.CreaterID && Directions === model.Directions,
      )
    const Directions = isKnown ? '' : model.Directions
    if (!ImgList.length && !Directions) return point
    const entry = { ProcessAcceptancePointModel: { ...model, Directions }, ProcessAcceptancePointImgList: ImgList }
    return { ...point, ImgList, Directions, list: [...point.list, entry] }
  })
}

import type { AttachmentGroup } from '@/components/AttachmentList/groups'
import {
  EngineeringFoundationPitGetSingle,
  type FoundationPit,
  type PitFile,
  type PitPoint,
} from '@/services/foundationPits'
import { dayText, groupBy, parseRecordTime, timeDistance } from '@/utils'

const REPORT = '观测报告及其他附件'

/** The delay of an observation as text, such as "2小时30分钟"; null unless it was late. */
export function pitObservationDelay({
  EstimatedObservationTime: due,
  ObservationTime: done,
}: Pick<FoundationPit, 'EstimatedObservationTime' | 'ObservationTime'>) {
  const isLate = due && done && parseRecordTime(due) < parseRecordTime(done)
  return isLate ? timeDistance(parseRecordTime(done), parseRecordTime(due)) : null
}

/** Groups the points by monitoring item, in the order in which the items first appear. */
export const groupPitPointsByItem = (points: readonly PitPoint[]) =>
  [...groupBy(points, ({ MonitorProjectID }) => MonitorProjectID).values()].map((rows) => ({
    id: rows[0]!.MonitorProjectID,
    name: rows[0]!.MonitorProjectName,
    points: rows,
  }))

const reports = (files: readonly PitFile[]): AttachmentGroup => ({
  ParameterExtID: 'reportAndAppendix',
  ParameterExtName: REPORT,
  ParameterExtValue: REPORT,
  IsMust: true,
  list: files.map((file) => ({ ...file, FileItemID: 'reportAndAppendix', FileItemName: REPORT })),
})

export async function loadFoundationPit(id: string) {
  const {
    FoundationPitModel: pit,
    FoundationPitDetailsList,
    FoundationPitFileList,
  } = await EngineeringFoundationPitGetSingle(id)
  const { CreateTime, ObservationTime, NextObservationTime } = pit
  return {
    ...pit,
    beOverdue: pitObservationDelay(pit),
    CreateTime: dayText(CreateTime),
    ObservationTime: dayText(ObservationTime),
    NextObservationTime: dayText(NextObservationTime),
    items: groupPitPointsByItem(FoundationPitDetailsList ?? []),
    groups: [reports(FoundationPitFileList ?? [])],
  }
}

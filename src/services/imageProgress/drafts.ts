import type { GridPhoto } from '@/native/photos/gridPhotos'
import type { ReportProgress } from '@/sync/area'
import { createQueuedRecordStore } from '@/sync/localRecords'
import { type PhotoToSend, sendPhotos } from '@/sync/photos'
import type { PostRecord } from '@/sync/queue'
import type { ProgressReport, SentProgressReport } from './records'

/** A progress report in its form and on the phone, before it is sent. */
export interface LocalProgressReport extends ProgressReport {
  saveLocalTime: string | number
  missionStatus: number
  pics: GridPhoto[]
}

/** Uploads the photos, then sends the report with their addresses. */
async function send(record: LocalProgressReport, report: ReportProgress, post: PostRecord) {
  const files = await sendPhotos((record.pics ?? []) as PhotoToSend[], (percent) => report(percent * 0.9))
  const {
    Point,
    ReportPointID,
    BuildingIDStr,
    BuildingNameStr,
    AcccountList,
    Status,
    Remark,
    ProjectID,
    ContractRangeID,
  } = record
  const progressReport: SentProgressReport = {
    Point,
    ReportPointID,
    BuildingIDStr,
    BuildingNameStr,
    AcccountList,
    Status,
    Remark,
    ImgList: files.map(({ Address }) => Address),
    ProjectID,
    ContractRangeID,
  }
  await post('ReportPointScheduleCreate', [progressReport])
}

export const progressReportDrafts = createQueuedRecordStore('t_local_Progress', {
  photos: ({ pics }) => pics,
  send,
  label: ({ Remark }) => Remark || '形象进度',
})

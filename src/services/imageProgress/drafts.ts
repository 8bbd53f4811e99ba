import { DBUtils } from '@/db'
import type { GridPhoto } from '@/native/photos/gridPhotos'
import { releasePhotos } from '@/native/photos/owners'
import type { Report } from '@/sync/area'
import { type Photo, sendPhotos } from '@/sync/photos'
import { type PostRecord, sendAlone } from '@/sync/queue'
import { noReport } from '@/sync/store'
import type { ProgressReport, SentProgressReport } from './records'

const TABLE = 't_local_Progress'

/** A report as its form holds it, and as the phone keeps it. */
export interface LocalProgressReport extends ProgressReport {
  saveLocalTime: string | number
  pics: GridPhoto[]
}

export const readProgressDraft = async (saveLocalTime: string | number): Promise<LocalProgressReport | undefined> =>
  (await DBUtils.sql.select<LocalProgressReport>(TABLE, { saveLocalTime }))[0]

export const saveProgressDraft = (report: LocalProgressReport) =>
  DBUtils.saveRecords(TABLE, 'saveLocalTime', { ...report, missionStatus: 0 })

/** Its photos go with it, unless something else on the phone names them. */
export async function removeProgressDraft({ saveLocalTime, pics }: LocalProgressReport) {
  await DBUtils.deleteStored(TABLE, { saveLocalTime })
  await releasePhotos(pics)
}

/** Sends the photos, and then the report that names them. */
export async function postProgressReport(record: LocalProgressReport, report: Report, post: PostRecord) {
  const files = await sendPhotos((record.pics ?? []) as Photo[], (percent) => report(percent * 0.9))
  const { Point, ReportPointID, BuildingIDStr, BuildingNameStr, AcccountList, Status, Remark, ProjectID, ContractRangeID } = record
  const sent: SentProgressReport = {
    Point, ReportPointID, BuildingIDStr, BuildingNameStr, AcccountList, Status, Remark,
    ImgList: files.map(({ Address }) => Address), ProjectID, ContractRangeID,
  }
  await post('ReportPointScheduleCreate', [sent])
}

export const sendProgressReport = (record: LocalProgressReport) =>
  sendAlone(record, (post) => postProgressReport(record, noReport, post))

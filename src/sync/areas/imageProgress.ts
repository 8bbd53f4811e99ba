import { post } from '@/app/request'
import type { Report, SyncArea } from '../area'
import { downloadChanges } from '../download'
import { type Photo, sendPhotos } from '../photos'
import { type QueuedRecord, sendingStep, WAITING } from '../queue'
import { storeChanges } from '../store'

type QueuedReport = QueuedRecord & { Remark?: string; pics?: Photo[] | null; missionStatus?: number }

async function sendProgress({ pics, ...record }: QueuedReport, report: Report) {
  const files = await sendPhotos(pics ?? [], (percent) => report(percent * 0.9))
  const ImgList = files.map(({ Address }) => Address)
  await post('ReportPointScheduleCreate', { PostContent: [{ ...record, ImgList }] })
}

export default {
  steps: [
    sendingStep<QueuedReport>(8, '上传形象进度', {
      table: 't_local_Progress', waiting: WAITING, send: sendProgress, label: ({ Remark }) => Remark || '形象进度',
    }),
    {
      section: 'basicsData', order: 22, name: '同步形象进度上报点', needsProjects: true,
      run: ({ projects, report }) => downloadChanges({
        action: 'ReportPointList', group: 'report_point', owners: (projects ?? []).map(({ ProID }) => ProID),
        ownersField: 'ProjectIDList', timeField: 'UpdateTimeStart',
        store: storeChanges('t_report_point', 'ReportPointID'),
      }, report),
    },
  ],
} satisfies SyncArea

/*
 * Sends progress reports that wait on the phone, and downloads the points on which progress is
 * reported. The queue and its sending belong to the drafts service; the download goes through
 * `downloadChanges` and asks for the points of the user's projects.
 */
import { progressReportDrafts } from '@/services/imageProgress/drafts'
import type { ReportProgress, SyncArea } from '../area'
import { contentForProjects, downloadChanges, type ProjectsContent } from '../download'
import { createChangedRowsWriter } from '../store'

export const asyncUploadData = progressReportDrafts.sendWaiting

/** Downloads, for these projects, the places on which users report progress. */
export async function GetReportPointList({ ProjectGuidList }: ProjectsContent, progress?: ReportProgress) {
  // Without projects it returns before any request, so an empty list of ids never reaches the
  // server.
  if (!ProjectGuidList.length) return []
  return downloadChanges(
    {
      content: { ProjectIDList: ProjectGuidList },
      action: 'ReportPointList',
      group: 'report_point',
      listKey: 'ProjectIDList',
      timeKey: 'UpdateTimeStart',
      store: createChangedRowsWriter('t_report_point', 'ReportPointID'),
    },
    progress,
  )
}

export default {
  steps: [
    {
      section: 'updata',
      order: 8,
      name: '上传形象进度',
      queue: progressReportDrafts.queue,
      run: ({ report }) => asyncUploadData(report),
    },
    {
      section: 'basicsData',
      order: 22,
      name: '同步形象进度上报点',
      needsProjects: true,
      // The ids arrive as `ProjectGuidList` and are sent as `ProjectIDList`, the name that
      // `listKey` refers to.
      run: ({ projects, report }) => GetReportPointList(contentForProjects(projects), report),
    },
  ],
} satisfies SyncArea

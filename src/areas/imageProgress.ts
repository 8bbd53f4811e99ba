/*
 * Describes the drafts of progress reports, their unsent table and the page for message 7. Drafts
 * and messages share one route: a draft passes `saveLocalTime`, a message has the key
 * `ReportPointScheduleID`.
 */
import type { Area, DraftKind } from '@/services/areas'
import { draftListPathQuery, type DraftPhoto, firstThumbnail } from '@/services/areas/drafts'
import { MISSION_STATUS } from '@/sync/missionStatus'

interface Progress {
  saveLocalTime: number
  missionStatus?: number
  Remark?: string
  Point?: string
  pics?: DraftPhoto[] | null
  CreateTime?: number | string
}

const report: DraftKind<Progress> = {
  table: 't_local_Progress',
  order: 3,
  title: '形象进度',
  icon: 'icon-xingxiangjindu',
  color: 'icon-blue',
  // If `asked` has the key `missionStatus`, whatever its value, the row counts as a draft.
  // Otherwise its status must be DRAFT.
  isDraft: ({ missionStatus }, asked) => 'missionStatus' in asked || missionStatus === MISSION_STATUS.DRAFT,
  card: ({ pics, Remark, Point, CreateTime }) => ({
    picture: firstThumbnail(pics),
    name: Remark,
    place: Point,
    time: CreateTime,
  }),
  form: ({ saveLocalTime }) => ({ route: 'imageProgressReport', query: { ...draftListPathQuery, saveLocalTime } }),
}

export default {
  drafts: { getProgressDraft: report },
  unsentTables: { t_local_Progress: { bugReportOrder: 5 } },
  pages: [{ route: 'imageProgressReport', key: 'ReportPointScheduleID', messages: [7] }],
} satisfies Area

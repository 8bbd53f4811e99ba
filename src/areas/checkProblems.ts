/*
 * Describes the drafts of problems, three tables of unsent work and the pages that messages,
 * modules and scans lead to. A draft row goes through `card` for its look in a list and through
 * `form` for the page that opens it again. Rows of the two tracking tables open the detail page of
 * the problem that they belong to.
 */
import type { Area, DraftKind, UnsentWorkTable } from '@/services/areas'
import { draftListEventQuery, draftListPathQuery, type DraftPhoto, firstThumbnail } from '@/services/areas/drafts'
import { CHECK_PROBLEM_TYPE, PROBLEM_TYPE } from '@/services/checkProblems/actions'
import { problemPlaceInListRow } from '@/services/checkProblems/places'
import type { ProblemPlace } from '@/services/checkProblems/records'

interface Problem extends ProblemPlace {
  saveLocalTime: number | string
  ProblemType?: number
  CheckProblemType?: number | null
  ProblemDescription?: string
  pics?: DraftPhoto[] | null
  CreateTime?: number | string
}

const problem: DraftKind<Problem> = {
  table: 't_local_check',
  order: 1,
  title: '检查问题',
  icon: 'icon-richangjiancha',
  color: 'icon-blue',
  // Each run of white space in the place becomes one space, line breaks included: ' A  3 ' gives
  // 'A 3'.
  card: (row) => ({
    picture: firstThumbnail(row.pics),
    name: row.ProblemDescription,
    time: row.CreateTime,
    place: problemPlaceInListRow(row).replace(/\s+/g, ' ').trim(),
  }),
  // The measured type is tested first, so it wins even if `ProblemType` is SPECIAL. Its form gets
  // the path query, the other two get the event query.
  form: ({ ProblemType, CheckProblemType, saveLocalTime }) =>
    CheckProblemType === CHECK_PROBLEM_TYPE.MEASURED
      ? { route: 'realQuantityCheckProblemAdd', query: { saveLocalTime, ...draftListPathQuery } }
      : {
          route: ProblemType === PROBLEM_TYPE.SPECIAL ? 'inspectionProblemAdd' : 'checkProblemAdd',
          query: { saveLocalTime, ...draftListEventQuery },
        },
}

const step: UnsentWorkTable<{ CheckProblemID: string; saveLocalTime: string }> = {
  // `id` names the problem, `entry` the unsent row by its `saveLocalTime`.
  page: ({ CheckProblemID: id, saveLocalTime: entry }) => ({ route: 'checkProblemDetail', query: { id, entry } }),
}

export default {
  drafts: { getProblemDraft: problem },
  unsentTables: {
    t_local_check: { bugReportOrder: 3 },
    t_local_tracking: { ...step, bugReportOrder: 2 },
    t_local_refused_tracking: { ...step, refused: true },
  },
  cacheKeys: ['LATELY_PROBLEM_DATA'],
  pages: [
    { route: 'checkProblemDetail', key: 'id', messages: [1, 2, 3, 4, 22, 52], modules: [1, 14, 22] },
    { route: 'fieldInspection', messages: [999] },
    { route: 'fieldInspection', fixedQuery: { IsOutDate: true }, messages: [998] },
    { route: 'ProjectProblemsDetail', key: 'CheckProblemID', scans: ['issue'] },
  ],
} satisfies Area

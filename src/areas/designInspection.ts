/*
 * Describes the drafts of design problems, their unsent tables, a cache key and the detail page.
 * What a card shows lies in the nested `CheckProblemModel`, while the form gets just the row's own
 * `saveLocalTime`.
 */
import type { Area, DraftKind } from '@/services/areas'
import { draftListPathQuery } from '@/services/areas/drafts'

interface DesignProblem {
  saveLocalTime: string
  CheckProblemModel?: {
    ImgUrl?: string
    ProblemDescription?: string
    Position?: string
    CreateTime?: string
  } | null
}

const problem: DraftKind<DesignProblem> = {
  table: 't_local_dsProblem',
  order: 4,
  title: '设计巡检问题',
  icon: 'icon-shejixunjian',
  color: 'icon-yellow',
  // A row whose model is null or absent still gives a card, with undefined fields. The picture is
  // `ImgUrl` itself, as the row has no photo list.
  card: ({ CheckProblemModel: model }) => ({
    picture: model?.ImgUrl,
    name: model?.ProblemDescription,
    place: model?.Position,
    time: model?.CreateTime,
    projectRecord: model,
  }),
  form: ({ saveLocalTime }) => ({ route: 'dsProblemAdd', query: { ...draftListPathQuery, saveLocalTime } }),
}

export default {
  drafts: { getDsProblemDraft: problem },
  unsentTables: {
    t_local_dsProblem: { bugReportOrder: 9 },
    t_local_dstracking: { bugReportOrder: 8 },
    t_local_refused_dstracking: { refused: true },
  },
  cacheKeys: ['LATELY_DS_PROBLEM_DATA'],
  pages: [{ route: 'dsProblemDetail', key: 'ID', messages: [19, 20, 21], listMessages: [32], modules: [18] }],
} satisfies Area

/*
 * Names five tables of unsent work and the detail page for house problems. Rows of the two
 * customer tracking tables open that page; the other three tables give just their place in the bug
 * report.
 */
import type { Area, UnsentWorkTable } from '@/services/areas'

const entry: UnsentWorkTable<{ CheckProblemID: string; saveLocalTime: string }> = {
  // Inside this function `entry` is the row's `saveLocalTime` and hides the constant of that name.
  page: ({ CheckProblemID: HomeCheckProblemID, saveLocalTime: entry }) => ({
    route: 'customerProblemsDetail',
    query: { HomeCheckProblemID, entry },
  }),
}

export default {
  unsentTables: {
    t_local_customer_tracking: { ...entry, bugReportOrder: 7 },
    t_local_refused_customer_tracking: { ...entry, refused: true },
    t_local_house_check: { bugReportOrder: 12 },
    t_local_house_tracking: { bugReportOrder: 13 },
    t_local_house_acceptConfirm: { bugReportOrder: 14 },
  },
  pages: [
    {
      route: 'customerProblemsDetail',
      key: 'HomeCheckProblemID',
      fixedQuery: { onLine: true },
      messages: [16],
      modules: [15],
    },
  ],
} satisfies Area

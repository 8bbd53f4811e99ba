import type { Area, WorkTable } from '@/services/areas'

const entry: WorkTable<{ CheckProblemID: string; saveLocalTime: string }> = {
  page: ({ CheckProblemID: HomeCheckProblemID, saveLocalTime: entry }) => ({
    route: 'customerProblemsDetail',
    query: { HomeCheckProblemID, entry },
  }),
}

export default {
  work: {
    t_local_customer_tracking: { ...entry, reported: 7 },
    t_local_refused_customer_tracking: { ...entry, refused: true },
    t_local_house_check: { reported: 12 },
    t_local_house_tracking: { reported: 13 },
    t_local_house_acceptConfirm: { reported: 14 },
  },
  pages: [
    {
      route: 'customerProblemsDetail',
      key: 'HomeCheckProblemID',
      fixed: { onLine: true },
      messages: [16],
      modules: [15],
    },
  ],
} satisfies Area

import type { Area } from '@/services/areas'

export default {
  work: { t_local_inspection: { reported: 6 } },
  pages: [{ route: 'inspectionProblemList', key: 'ID', messages: [8] }],
} satisfies Area

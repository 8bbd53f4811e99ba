/*
 * Ties message 8 to a list page and names one unsent table.
 */
import type { Area } from '@/services/areas'

export default {
  unsentTables: { t_local_inspection: { bugReportOrder: 6 } },
  pages: [{ route: 'inspectionProblemList', key: 'ID', messages: [8] }],
} satisfies Area

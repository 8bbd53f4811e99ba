/*
 * Maps four detail pages to their module and document numbers. Each page takes its record by the
 * query field `ID`, and its scan name is the same text as its route.
 */
import type { Area } from '@/services/areas'

export default {
  pages: [
    { route: 'projectContactDetail', key: 'ID', modules: [5], document: 1, scans: ['projectContactDetail'] },
    { route: 'projectCompleteDetail', key: 'ID', modules: [6], document: 2, scans: ['projectCompleteDetail'] },
    {
      route: 'designChangesContactDetail',
      key: 'ID',
      modules: [10],
      document: 6,
      scans: ['designChangesContactDetail'],
    },
    {
      route: 'designChangesCompleteDetail',
      key: 'ID',
      modules: [11],
      document: 7,
      scans: ['designChangesCompleteDetail'],
    },
  ],
} satisfies Area

/*
 * Ties message 51 and module 19 to a task page that has a separate `doneRoute`.
 */
import type { Area } from '@/services/areas'

export default {
  pages: [
    {
      route: 'IcOnlineFill',
      doneRoute: 'InfoGetTaskDetail',
      key: 'InfoGetTaskID',
      queryFields: { FillEimension: 'FillEimension', InfoGetTemplateID: 'InfoGetTemplateID' },
      messages: [51],
      modules: [19],
    },
  ],
} satisfies Area

/*
 * Ties message 9 to a project's page, the others and module 21 to a detail page.
 */
import type { Area } from '@/services/areas'

export default {
  pages: [
    { route: 'progressManagement', queryFields: { ProjectID: 'ProjectID' }, messages: [9] },
    { route: 'progressDetail', key: 'id', messages: [53, 54, 59], modules: [21] },
  ],
} satisfies Area

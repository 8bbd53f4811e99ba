/*
 * Ties message 26 and module 20 to one detail page.
 */
import type { Area } from '@/services/areas'

export default {
  pages: [{ route: 'foundationDitchMonitorDetail', key: 'id', messages: [26], modules: [20] }],
} satisfies Area

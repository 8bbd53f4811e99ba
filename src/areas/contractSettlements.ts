/*
 * Ties module 9 and document 5 to one detail page.
 */
import type { Area } from '@/services/areas'

export default {
  pages: [{ route: 'contractSettlementDetail', key: 'ID', modules: [9], document: 5 }],
} satisfies Area

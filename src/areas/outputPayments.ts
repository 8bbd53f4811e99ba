/*
 * Ties module 7 and document 3 to one detail page.
 */
import type { Area } from '@/services/areas'

export default {
  pages: [{ route: 'outputValuePaymentDetail', key: 'OutputPaymentID', modules: [7], document: 3 }],
} satisfies Area

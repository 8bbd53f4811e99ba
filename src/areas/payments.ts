/*
 * Lists three pages about payments; the invoice page has no key, both detail pages have one.
 */
import type { Area } from '@/services/areas'

export default {
  pages: [
    { route: 'invoiceRegisterAdd', messages: [24, 25] },
    { route: 'outputValuePaymentDetail', key: 'OutputPaymentID', modules: [7], document: 3 },
    { route: 'contractSettlementDetail', key: 'ID', modules: [9], document: 5 },
  ],
} satisfies Area

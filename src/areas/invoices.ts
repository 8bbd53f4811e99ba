/*
 * Ties messages 24 and 25 to a page without a key.
 */
import type { Area } from '@/services/areas'

export default { pages: [{ route: 'invoiceRegisterAdd', messages: [24, 25] }] } satisfies Area

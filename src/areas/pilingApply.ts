/*
 * Ties module 8 and document 4 to one detail page.
 */
import type { Area } from '@/services/areas'

export default { pages: [{ route: 'pilingApplyDetail', key: 'ID', modules: [8], document: 4 }] } satisfies Area

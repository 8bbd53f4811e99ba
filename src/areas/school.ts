/*
 * Adds one cache key and no pages, drafts or tables.
 */
import type { Area } from '@/services/areas'

export default { cacheKeys: ['cacheAnswer'] } satisfies Area

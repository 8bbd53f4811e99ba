import type { Area } from '@/services/areas'

export default { cached: ['cacheAnswer'] } satisfies Area

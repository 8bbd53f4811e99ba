import { randomUUID } from 'node:crypto'
import { publicAction } from '../../action'

const MAX_IDS = 1000

/** New ids for files that are about to be stored. */
export const GetGuid = publicAction(({ query }) => {
  const count = Math.min(MAX_IDS, Math.max(0, Math.trunc(Number(query.get('count') ?? 1)) || 0))
  return Array.from({ length: count }, () => randomUUID())
})

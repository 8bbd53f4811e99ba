import { withOverrides } from '@/utils/withOwn'
import type { List } from './list'

/**
 * Returns the list with a `refresh` that calls `take` first, for example to apply changed filters or to reload figures
 * above the rows.
 */
export const withActionBeforeRefresh = <Row>(list: List<Row>, take: () => void): List<Row> =>
  withOverrides(list, {
    refresh() {
      take()
      list.refresh()
    },
  })

import { withOwn } from '@/utils/withOwn'
import type { List } from './list'

/**
 * `take` goes before each refresh that the page or its user asks for: what was tapped in a panel or typed counts from the
 * next request on, and figures over the rows come anew with them.
 */
export const following = <Row>(list: List<Row>, take: () => void): List<Row> =>
  withOwn(list, {
    refresh() {
      take()
      list.refresh()
    },
  })

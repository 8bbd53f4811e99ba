import type { List } from './list'

/** What was tapped in a panel or typed counts from the next request on, whatever asks for it: `take` reads it. */
export const following = <Row>(list: List<Row>, take: () => void): List<Row> =>
  Object.create(list, {
    refresh: {
      value() {
        take()
        list.refresh()
      },
    },
  }) as List<Row>

import { action } from '../../action'
import { piles } from '../../work/piles'

export const List = action<{ PilingAcceptanceID: string }>(
  ({ content, store }) => store.table(piles).get(content.PilingAcceptanceID)?.photos ?? [],
)

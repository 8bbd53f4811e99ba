import type { PageFields } from '@/app/request/actions'

/** Adds to each row of a page its index in the whole list, as `place`. Rows without an id need it as their key. */
export const withListIndexes = <Row>(rows: readonly Row[], { PageNumber, PageSize }: PageFields) =>
  rows.map((row, index) => ({ ...row, place: (PageNumber - 1) * PageSize + index }))

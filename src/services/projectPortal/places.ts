import type { PagingFields } from '@/app/request/actions'

/** Adds to each row its index in the whole list, as `place`. Pages use it as the key of rows that have no id. */
export const withListIndexes = <Row>(rows: readonly Row[], { PageNumber, PageSize }: PagingFields) =>
  rows.map((row, index) => ({ ...row, place: (PageNumber - 1) * PageSize + index }))

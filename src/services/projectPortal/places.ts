import type { Page } from '@/app/request/actions'

/** Rows that have no id are known by their place in the whole list. */
export const withPlaces = <Row>(rows: readonly Row[], { PageNumber, PageSize }: Page) =>
  rows.map((row, index) => ({ ...row, place: (PageNumber - 1) * PageSize + index }))

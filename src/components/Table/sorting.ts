export type SortOrder = 'asc' | 'desc'

export const sortOrderAfterTap = (order?: SortOrder | '' | null): SortOrder => (order === 'asc' ? 'desc' : 'asc')

/** Sorts rows by a number, which may be written as text. Rows without a number come last in both orders. */
export function sortByNumber<Row>(rows: readonly Row[], read: (row: Row) => unknown, order: SortOrder): Row[] {
  const sign = order === 'asc' ? 1 : -1
  const all = rows.map((row) => ({ row, number: Number.parseFloat(String(read(row))) }))
  const numbered = all.filter(({ number }) => !Number.isNaN(number)).sort((a, b) => sign * (a.number - b.number))
  return [...numbered, ...all.filter(({ number }) => Number.isNaN(number))].map(({ row }) => row)
}

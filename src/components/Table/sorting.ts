export type Order = 'asc' | 'desc'

export const nextOrder = (order?: Order): Order => (order === 'asc' ? 'desc' : 'asc')

/** Rows by a number, which may be written as text; those without one come last in either order. */
export function sortByNumber<Row>(rows: readonly Row[], read: (row: Row) => unknown, order: Order): Row[] {
  const sign = order === 'asc' ? 1 : -1
  const numbered = rows.map((row) => ({ row, number: Number.parseFloat(String(read(row))) }))
  return numbered
    .sort((a, b) => Number(Number.isNaN(a.number)) - Number(Number.isNaN(b.number)) || sign * (a.number - b.number) || 0)
    .map(({ row }) => row)
}

/** A number equals a text that writes it: "03" is 3. */
function equal(one: unknown, other: unknown): boolean {
  if (typeof one === 'number' && typeof other === 'string') return other.trim() !== '' && Number(other) === one
  return typeof one === 'string' && typeof other === 'number' ? equal(other, one) : one === other
}

/** The items whose fields equal all the wanted values. */
export function filterBy<T>(list: readonly T[], wanted: Partial<T>): T[] {
  const fields = Object.entries(wanted) as [keyof T, unknown][]
  return list.filter((item) => fields.every(([field, value]) => equal(item[field], value)))
}

/** One item for each value of the field, or of the item itself; the first one stays. */
export function distinct<T>(list: readonly T[], field?: keyof T): T[] {
  const seen = new Set<unknown>()
  return list.filter((item) => {
    const value = field === undefined ? item : item[field]
    return !seen.has(value) && seen.add(value)
  })
}

/** The smallest number first, which is read once for each row. */
export const sortedBy = <Row>(rows: readonly Row[], numberOf: (row: Row) => number): Row[] =>
  rows
    .map((row) => ({ row, number: numberOf(row) }))
    .sort((one, other) => one.number - other.number)
    .map(({ row }) => row)

/** In the order in which they stand on site, or on paper. */
export const byIndex = <Row extends { ObjIndex?: number }>(rows: readonly Row[]): Row[] =>
  sortedBy(rows, ({ ObjIndex }) => ObjIndex ?? 0)

/** Groups and their rows stand in the order in which they first occur. */
export function groupBy<Row, Key>(rows: readonly Row[], keyOf: (row: Row) => Key): Map<Key, Row[]> {
  const groups = new Map<Key, Row[]>()
  for (const row of rows) {
    const group = groups.get(keyOf(row))
    if (group) group.push(row)
    else groups.set(keyOf(row), [row])
  }
  return groups
}

/** The rows with the text by which a list offers them: their names, and more of those that share theirs. */
export function toldApart<Row extends object>(
  rows: readonly Row[],
  nameOf: (row: Row) => string,
  moreOf: (row: Row) => string,
): (Row & { text: string })[] {
  const namesakes = groupBy(rows, nameOf)
  return rows.map((row) => ({ ...row, text: namesakes.get(nameOf(row))!.length > 1 ? moreOf(row) : nameOf(row) }))
}

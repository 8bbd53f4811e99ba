/** Compares two values. A number also equals its text: 3 equals "03". */
function equal(one: unknown, other: unknown): boolean {
  if (typeof one === 'number' && typeof other === 'string') return other.trim() !== '' && Number(other) === one
  return typeof one === 'string' && typeof other === 'number' ? equal(other, one) : one === other
}

/** The items whose fields equal all the wanted values. */
export function filterBy<T>(list: readonly T[], wanted: Partial<T>): T[] {
  const fields = Object.entries(wanted) as [keyof T, unknown][]
  return list.filter((item) => fields.every(([field, value]) => equal(item[field], value)))
}

/** Removes items whose `field` has the same value as an earlier item; without `field` compares the items themselves. */
export function distinct<T>(list: readonly T[], field?: keyof T): T[] {
  const seen = new Set<unknown>()
  return list.filter((item) => {
    const value = field === undefined ? item : item[field]
    return !seen.has(value) && seen.add(value)
  })
}

/** Sorts rows by a number, smallest first. Calls `numberOf` once for each row. */
export const sortedBy = <Row>(rows: readonly Row[], numberOf: (row: Row) => number): Row[] =>
  rows
    .map((row) => ({ row, number: numberOf(row) }))
    .sort((one, other) => one.number - other.number)
    .map(({ row }) => row)

/** Sorts rows by `ObjIndex`, smallest first. A missing one counts as 0. */
export const sortedByObjIndex = <Row extends { ObjIndex?: number }>(rows: readonly Row[]): Row[] =>
  sortedBy(rows, ({ ObjIndex }) => ObjIndex ?? 0)

/** Groups rows by their key. Groups and rows keep the order of the list. */
export function groupBy<Row, Key>(rows: readonly Row[], keyOf: (row: Row) => Key): Map<Key, Row[]> {
  const groups = new Map<Key, Row[]>()
  for (const row of rows) {
    const group = groups.get(keyOf(row))
    if (group) group.push(row)
    else groups.set(keyOf(row), [row])
  }
  return groups
}

/** Adds to each row the `text` that a list shows: `nameOf`, or `moreOf` where several rows have the same name. */
export function withDistinctTexts<Row extends object>(
  rows: readonly Row[],
  nameOf: (row: Row) => string,
  moreOf: (row: Row) => string,
): (Row & { text: string })[] {
  const namesakes = groupBy(rows, nameOf)
  return rows.map((row) => ({ ...row, text: namesakes.get(nameOf(row))!.length > 1 ? moreOf(row) : nameOf(row) }))
}

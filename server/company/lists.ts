import { type Action, action } from '../action'
import type { TableDefinition } from '../store/table'

type Filter = Record<string, unknown> | null

/**
 * The rows whose fields equal those of the filter, sorted by its `OrderBy`. Ignores filter fields that are empty or
 * that the rows don't have.
 */
export function filterRows<Row extends object>(rows: readonly Row[], filter: Filter): Row[] {
  const conditions = Object.entries(filter ?? {}).filter(([, value]) => ![null, undefined, ''].includes(value as null))
  const matchingRows = rows.filter((row) =>
    conditions.every(([field, value]) => !(field in row) || row[field as keyof Row] === value),
  )
  const [field = '', direction] = String(filter?.OrderBy ?? '').split(' ')
  const valueOf = (row: Row) => row[field as keyof Row]
  if (!matchingRows[0] || !(field in matchingRows[0])) return matchingRows
  const sign = direction?.toLowerCase() === 'desc' ? -1 : 1
  return matchingRows.sort((one, other) =>
    valueOf(one) === valueOf(other) ? 0 : valueOf(one) < valueOf(other) ? -sign : sign,
  )
}

/**
 * A comparison for `sort` that puts the newest row first. It compares times as text, so all rows must write them alike.
 */
export const compareNewestFirst =
  <Row>(timeOf: (row: Row) => string) =>
  (one: Row, other: Row) =>
    timeOf(one) < timeOf(other) ? 1 : timeOf(one) > timeOf(other) ? -1 : 0

/** An action that returns the rows of a table that fit the request's filter. */
export const tableListAction = <Row extends object>(table: TableDefinition<Row>): Action =>
  action<Filter>(({ content, store }) => filterRows(store.table(table).all(), content))

export function omitFields<Row extends object, Field extends keyof Row>(
  row: Row,
  ...fields: Field[]
): Omit<Row, Field> {
  const rest = Object.entries(row).filter(([field]) => !fields.includes(field as Field))
  return Object.fromEntries(rest) as Omit<Row, Field>
}

/** Copies only these fields, so that a request can't set any others of a record. */
export const pickFields = <Row extends object, Field extends keyof Row>(
  row: Row,
  ...fields: Field[]
): Pick<Row, Field> =>
  Object.fromEntries(fields.filter((field) => field in row).map((field) => [field, row[field]])) as Pick<Row, Field>

/** Whether `ids`, a text of ids joined with commas, contains `id`. */
export const isInIdList = (ids: string | null | undefined, id: string) => (ids ?? '').split(',').includes(id)

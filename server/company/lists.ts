import { type Action, action } from '../action'
import type { TableDefinition } from '../store/table'

type Filter = Record<string, unknown> | null

/** Rows whose fields equal those of the filter that have a value; other fields of the filter mean something else. */
export function filtered<Row extends object>(rows: readonly Row[], filter: Filter): Row[] {
  const wanted = Object.entries(filter ?? {}).filter(([, value]) => ![null, undefined, ''].includes(value as null))
  const found = rows.filter((row) =>
    wanted.every(([field, value]) => !(field in row) || row[field as keyof Row] === value),
  )
  const [field = '', direction] = String(filter?.OrderBy ?? '').split(' ')
  const valueOf = (row: Row) => row[field as keyof Row]
  if (!found[0] || !(field in found[0])) return found
  const sign = direction?.toLowerCase() === 'desc' ? -1 : 1
  return found.sort((one, other) =>
    valueOf(one) === valueOf(other) ? 0 : valueOf(one) < valueOf(other) ? -sign : sign,
  )
}

/** For sorting: the newest comes first. All rows write their times alike. */
export const newestBy =
  <Row>(timeOf: (row: Row) => string) =>
  (one: Row, other: Row) =>
    timeOf(one) < timeOf(other) ? 1 : timeOf(one) > timeOf(other) ? -1 : 0

/** An action that answers the rows that meet its filter, in the order that it names. */
export const listOf = <Row extends object>(table: TableDefinition<Row>): Action =>
  action<Filter>(({ content, store }) => filtered(store.table(table).all(), content))

export function without<Row extends object, Field extends keyof Row>(row: Row, ...fields: Field[]): Omit<Row, Field> {
  const rest = Object.entries(row).filter(([field]) => !fields.includes(field as Field))
  return Object.fromEntries(rest) as Omit<Row, Field>
}

/** Of a record that somebody has sent what he may say. */
export const only = <Row extends object, Field extends keyof Row>(row: Row, ...fields: Field[]): Pick<Row, Field> =>
  Object.fromEntries(fields.filter((field) => field in row).map((field) => [field, row[field]])) as Pick<Row, Field>

/** Several ids come as one text, joined with commas. */
export const isAmong = (ids: string | null | undefined, id: string) => (ids ?? '').split(',').includes(id)

import { h, type VNode } from 'vue'
import type { Column } from './columns'
import type { Range } from './rowWindow'

export type CellSlots<Row> = Partial<Record<`cell-${string}`, (cell: { row: Row }) => VNode[]>>

export interface TableRowsProps<Row> {
  rows: readonly Row[]
  /** The place of the first one in the whole table. */
  start: number
  columns: readonly Column<Row>[]
  /** Which of the columns beside the name are drawn. */
  part: Range
  slots: CellSlots<Row>
  /** What a tap on a name does. */
  open?: (row: Row) => void
}

function contentOf<Row>(row: Row, { key, format }: Column<Row>, slots: CellSlots<Row>) {
  const value = row[key]
  return slots[`cell-${key}`]?.({ row }) ?? (format ? format(value, row) : String(value ?? ''))
}

const warningOf = <Row>(row: Row, { key, warn }: Column<Row>) => (warn?.(row[key], row) ? 'warn' : undefined)

function nameOf<Row extends object>(row: Row, { columns: [column], slots, open }: TableRowsProps<Row>) {
  const content = contentOf(row, column!, slots)
  return h('th', { role: 'rowheader', scope: 'row', class: warningOf(row, column!) },
    open ? h('button', { type: 'button', onClick: () => open(row) }, h('span', content)) : content)
}

/**
 * Neighbouring rows: a component of their own, so that drawing some leaves the others alone. A fast thumb passes
 * thousands of cells in a second; made by hand, each costs a fraction of one from a template.
 */
export function TableRows<Row extends object>(props: TableRowsProps<Row>) {
  const { rows, start, columns, part, slots } = props
  const others = columns.slice(1 + part.first, 1 + part.end)
  const cellsOf = (row: Row) => others.map((column, place) => h('td', {
    key: column.key,
    role: 'cell',
    class: warningOf(row, column),
    // The next ones follow it.
    style: place ? undefined : { gridColumnStart: part.first + 2 },
  }, contentOf(row, column, slots)))
  return h('tbody', { role: 'rowgroup' }, rows.map((row, index) =>
    h('tr', { key: index, role: 'row', 'aria-rowindex': start + index + 2 }, [nameOf(row, props), ...cellsOf(row)])))
}

TableRows.props = ['rows', 'start', 'columns', 'part', 'slots', 'open']

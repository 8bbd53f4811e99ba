import { h, type VNodeChild } from 'vue'
import type { Column } from './columns'
import type { Range } from './cellWindow'

export type CellSlots<Row> = Partial<Record<`cell-${string}`, (cell: { row: Row }) => VNodeChild>>

export interface TableRowsProps<Row> {
  rows: readonly Row[]
  /** The place of the first one in the whole table. */
  start: number
  /** How many rows the whole table has. */
  total: number
  columns: readonly Column<Row>[]
  /** Where the first ones stay in place, in px from the left. */
  pinned: readonly number[]
  /** Which of the others are drawn. */
  part: Range
  slots: CellSlots<Row>
  /** What a tap on a pinned cell does. */
  open?: (row: Row) => void
}

function contentOf<Row>(row: Row, { key, custom, handle }: Column<Row>, slots: CellSlots<Row>): VNodeChild {
  const value = row[key]
  return slots[`cell-${key}`]?.({ row }) ?? (custom && handle ? handle(value, row) : String(value ?? ''))
}

/**
 * Neighbouring rows: a component of their own, so that drawing some leaves the others alone. A fast thumb passes
 * thousands of cells in a second; made by hand, each costs a fraction of one from a template.
 */
export function TableRows<Row extends object>(props: TableRowsProps<Row>) {
  const { rows, start, total, columns, pinned, part, slots, open } = props
  const others = columns.slice(pinned.length + part.first, pinned.length + part.end)

  const pinnedCells = (row: Row) =>
    pinned.map((left, place) => {
      const content = contentOf(row, columns[place]!, slots)
      return h(
        'th',
        { role: 'rowheader', scope: 'row', class: 'pinned', style: { left: `${left}px` } },
        open ? [h('button', { type: 'button', onClick: () => open(row) }, [h('span', [content])])] : [content],
      )
    })
  const cells = (row: Row) =>
    others.map((column, place) =>
      h(
        'td',
        {
          key: column.key,
          role: 'cell',
          // The next ones follow it.
          style: place ? undefined : { gridColumnStart: pinned.length + part.first + 1 },
        },
        [contentOf(row, column, slots)],
      ),
    )
  const at = (index: number) => `${total > 1 ? ((start + index) / (total - 1)) * 100 : 0}%`

  return h(
    'tbody',
    { role: 'rowgroup' },
    rows.map((row, index) =>
      h(
        'tr',
        {
          key: index,
          role: 'row',
          'aria-rowindex': start + index + 2,
          class: (start + index) % 2 ? 'light' : undefined,
          style: { '--at': at(index) },
        },
        [...pinnedCells(row), ...cells(row)],
      ),
    ),
  )
}

TableRows.props = ['rows', 'start', 'total', 'columns', 'pinned', 'part', 'slots', 'open']

import { h, type VNodeChild } from 'vue'
import type { TableColumn } from './columns'
import type { IndexRange } from './cellWindow'

export type CellSlots<Row> = Partial<Record<`cell-${string}`, (cell: { row: Row }) => VNodeChild>>

export interface TableRowsProps<Row> {
  rows: readonly Row[]
  /** The index of the first row in the whole table. */
  start: number
  /** The number of rows in the whole table. */
  total: number
  columns: readonly TableColumn<Row>[]
  /** The left edges of the pinned columns, in px. */
  pinned: readonly number[]
  /** The range of unpinned columns that are drawn. */
  part: IndexRange
  slots: CellSlots<Row>
  /** Called with the row when the user taps a pinned cell. */
  open?: (row: Row) => void
}

function contentOf<Row>(row: Row, { key, custom, handle }: TableColumn<Row>, slots: CellSlots<Row>): VNodeChild {
  const value = row[key]
  return slots[`cell-${key}`]?.({ row }) ?? (custom && handle ? handle(value, row) : String(value ?? ''))
}

/**
 * Renders a block of rows. It is a component of its own, so that drawing one block doesn't render the others again.
 * Without a template it is several times faster: fast scrolling shows thousands of cells in a second.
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
          // Only the first cell needs a position: the others follow it.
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

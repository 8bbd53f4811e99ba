import { sumOfField } from '@/services/reports/statistics'
import { groupBy, type TreeNode } from '@/utils'
import { isRealId } from '@/utils/noId'

/** A parent, such as a larger project, with the sums of its children. */
export interface ParentNode<Row> extends Omit<TreeNode<Row>, 'children'> {
  expand: boolean
  children: TreeNode<Row>[]
}

/** The names of the fields that hold the id and title of a row, and those of its parent. */
export interface ParentFields<Row> {
  id: keyof Row & string
  title: keyof Row & string
  parent: keyof Row & string
  parentTitle: keyof Row & string
  /** Puts all rows without a parent below one node. Otherwise each gets a node of its own. */
  oneNodeForOrphans?: true
}

type Counts<Row> = { [Field in keyof Row]: Row[Field] extends number ? Field : never }[keyof Row] & string

/**
 * Creates a node for each parent, with its rows below it. A row without a parent gets a node with its own title, unless
 * `oneNodeForOrphans` is set. "asc" reverses the order of the rows.
 */
export function createTreeByParent<Row extends object>(
  rows: readonly Row[],
  { id, title, parent, parentTitle, oneNodeForOrphans }: ParentFields<Row>,
  counts: readonly Counts<Row>[],
  order: 'asc' | 'desc' = 'asc',
): ParentNode<Row>[] {
  const isPart = (row: Row) => oneNodeForOrphans || isRealId(row[parent])
  const ordered = <Node>(nodes: Node[]) => (order === 'asc' ? nodes.reverse() : nodes)
  return ordered(
    Array.from(
      groupBy(rows, (row) => row[isPart(row) ? parent : id]),
      ([key, own], place) => {
        const name = own[0]![isPart(own[0]!) ? parentTitle : title]
        const sums = counts.map((field) => [field, sumOfField(own as Record<string, number>[], field)])
        return {
          title: String(name ?? ''),
          index: String(place),
          expand: true,
          obj: { [id]: key, [title]: name, ...Object.fromEntries(sums) } as Row,
          children: ordered(
            own.map((obj, index) => ({
              title: String(obj[title] ?? ''),
              index: `${place}-${index}`,
              children: [],
              obj,
            })),
          ),
        }
      },
    ),
  )
}

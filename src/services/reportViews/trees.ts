import { sumOf } from '@/services/reports/statistics'
import { groupBy, type TreeNode } from '@/utils'
import { isThere } from '@/utils/noId'

/** A root stands for a larger project and has the sums of its parts. */
export interface UnfoldedNode<Row> extends Omit<TreeNode<Row>, 'children'> {
  expand: boolean
  children: TreeNode<Row>[]
}

/** Which fields of a row name it, and what it belongs to. */
export interface Kinship<Row> {
  id: keyof Row & string
  title: keyof Row & string
  parent: keyof Row & string
  parentTitle: keyof Row & string
  /** What belongs to nothing stays together, too. */
  together?: true
}

type Counts<Row> = { [Field in keyof Row]: Row[Field] extends number ? Field : never }[keyof Row] & string

/**
 * Rows below what they belong to, which has no row of its own; one that belongs to nothing stands below its own name. With
 * "asc" the last come first.
 */
export function unfoldedTree<Row extends object>(
  rows: readonly Row[],
  { id, title, parent, parentTitle, together }: Kinship<Row>,
  counts: readonly Counts<Row>[],
  order: 'asc' | 'desc' = 'asc',
): UnfoldedNode<Row>[] {
  const isPart = (row: Row) => together || isThere(row[parent])
  const ordered = <Node>(nodes: Node[]) => (order === 'asc' ? nodes.reverse() : nodes)
  return ordered(
    Array.from(
      groupBy(rows, (row) => row[isPart(row) ? parent : id]),
      ([key, own], place) => {
        const name = own[0]![isPart(own[0]!) ? parentTitle : title]
        const sums = counts.map((field) => [field, sumOf(own as Record<string, number>[], field)])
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

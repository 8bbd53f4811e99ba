import type { TreeNode } from '@/utils'

export interface Entry<Row> {
  node: TreeNode<Row>
  level: number
  /** Within its own level. */
  index: number
  /** The indexes from the top, joined by "-". */
  path: string
  unfolds: boolean
}

/** The entries in sight, in reading order; below `max` levels nothing unfolds. */
export function entriesOf<Row>(
  nodes: readonly TreeNode<Row>[], max: number, isOpen: (entry: Entry<Row>) => boolean, parent?: Entry<Row>,
): Entry<Row>[] {
  const level = parent ? parent.level + 1 : 0
  return nodes.flatMap((node, index) => {
    const path = parent ? `${parent.path}-${index}` : String(index)
    const entry = { node, level, index, path, unfolds: node.children.length > 0 && level + 1 < max }
    return entry.unfolds && isOpen(entry) ? [entry, ...entriesOf(node.children, max, isOpen, entry)] : [entry]
  })
}

import type { TreeNode } from '@/utils'

export interface Branch<Row> extends TreeNode<Row> {
  /** It is unfolded. */
  _checked?: boolean
}

/** So few groups are unfolded from the start. */
const FEW = 3

export function unfoldFew<Row>(nodes: readonly Branch<Row>[]) {
  if (nodes.length > FEW) return
  for (const node of nodes) if (node.children.length) node._checked ??= true
}

export interface Entry<Row> {
  node: Branch<Row>
  level: number
  /** Within its own level. */
  index: number
  /** The indexes from the top, joined by "-". */
  path: string
  unfolds: boolean
}

/** The entries in sight, in reading order; below `max` levels nothing unfolds. */
export function entriesOf<Row>(
  nodes: readonly TreeNode<Row>[],
  max: number,
  isOpen: (entry: Entry<Row>) => boolean,
  parent?: Entry<Row>,
): Entry<Row>[] {
  const level = parent ? parent.level + 1 : 0
  return nodes.flatMap((node, index) => {
    const path = parent ? `${parent.path}-${index}` : String(index)
    const entry = { node, level, index, path, unfolds: node.children.length > 0 && level + 1 < max }
    return entry.unfolds && isOpen(entry) ? [entry, ...entriesOf(node.children, max, isOpen, entry)] : [entry]
  })
}

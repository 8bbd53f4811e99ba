import type { TreeNode } from '@/utils'

export interface FoldableTreeNode<Row> extends TreeNode<Row> {
  /** True while the node is unfolded. */
  _checked?: boolean
}

/** A tree with at most this many top nodes begins with all of them unfolded. */
const FEW = 3

export function unfoldTopNodesIfFew<Row>(nodes: readonly FoldableTreeNode<Row>[]) {
  if (nodes.length > FEW) return
  for (const node of nodes) if (node.children.length) node._checked ??= true
}

export interface VisibleTreeNode<Row> {
  node: FoldableTreeNode<Row>
  level: number
  /** Index of the node among its siblings. */
  index: number
  /** The indexes from the top level down to the node, joined by "-". */
  path: string
  unfolds: boolean
}

/** Returns the visible nodes from top to bottom. `max`: the number of levels. Nodes on the last level don't unfold. */
export function visibleTreeNodes<Row>(
  nodes: readonly TreeNode<Row>[],
  max: number,
  isOpen: (entry: VisibleTreeNode<Row>) => boolean,
  parent?: VisibleTreeNode<Row>,
): VisibleTreeNode<Row>[] {
  const level = parent ? parent.level + 1 : 0
  return nodes.flatMap((node, index) => {
    const path = parent ? `${parent.path}-${index}` : String(index)
    const entry = { node, level, index, path, unfolds: node.children.length > 0 && level + 1 < max }
    return entry.unfolds && isOpen(entry) ? [entry, ...visibleTreeNodes(node.children, max, isOpen, entry)] : [entry]
  })
}

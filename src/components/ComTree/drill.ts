export interface TreeBranch {
  children: this[]
}

/** Returns the path that is open at first: the first node, if it has children. */
export const initialTreePath = (nodes: readonly TreeBranch[]): number[] => (nodes[0]?.children.length ? [0] : [])

/** Returns the nodes of each column: first the top nodes, then the children of each node on the path. */
export function treeColumnsAlong<Node extends TreeBranch>(
  nodes: readonly Node[],
  path: readonly number[],
): (readonly Node[])[] {
  const columns = [nodes]
  for (const [level, index] of path.entries()) {
    const children = columns[level]?.[index]?.children
    if (!children?.length) break
    columns.push(children)
  }
  return columns
}

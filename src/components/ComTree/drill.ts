export interface Branch {
  children: this[]
}

/** A tree opens with the children of its first node. */
export const startOf = (nodes: readonly Branch[]): number[] => (nodes[0]?.children.length ? [0] : [])

/** One list for each level that the chosen entries open; the last one may have no chosen entry. */
export function columnsOf<Node extends Branch>(nodes: readonly Node[], path: readonly number[]): (readonly Node[])[] {
  const columns = [nodes]
  for (const [level, index] of path.entries()) {
    const children = columns[level]?.[index]?.children
    if (!children?.length) break
    columns.push(children)
  }
  return columns
}

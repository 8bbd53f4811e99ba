import { objectCopy } from './records'

type Row = object
type Order = 'asc' | 'desc'

interface Node<T> {
  /** The path from the root to the node, as indexes among siblings in the order of the given rows: "0-2-1". */
  index: string
  children: this[]
  obj: T
}

export interface TreeNode<T = Row> extends Node<T> {
  title: string
}

export interface CascaderNode<T = Row> extends Node<T> {
  label: string
  value: unknown
}

interface Shape {
  order: Order
  idField: string
  parentField: string
}

const fieldOf = (row: Row, field: string): unknown => (row as Record<string, unknown>)[field]

/** The index of each row's parent; undefined for a root. Where rows are each other's parents, one becomes a root. */
function parentPositions(rows: Row[], { idField, parentField }: Shape): (number | undefined)[] {
  const positions = new Map<string, number>()
  rows.forEach((row, position) => {
    const id = String(fieldOf(row, idField))
    if (!positions.has(id)) positions.set(id, position)
  })
  const parents = rows.map((row) => positions.get(String(fieldOf(row, parentField) ?? '')))
  const walked = new Map<number, number>()
  rows.forEach((_, start) => {
    let position: number | undefined = start
    while (position !== undefined && !walked.has(position)) {
      walked.set(position, start)
      position = parents[position]
    }
    if (position !== undefined && walked.get(position) === start) parents[position] = undefined
  })
  return parents
}

function buildTree<T extends Row, N extends Node<T>>(list: readonly T[], shape: Shape, name: (row: T) => object): N[] {
  const rows = objectCopy(list) as T[]
  const children = new Map<number | undefined, number[]>()
  parentPositions(rows, shape).forEach((parent, position) => {
    const siblings = children.get(parent)
    if (siblings) siblings.push(position)
    else children.set(parent, [position])
  })
  const grow = (parent: number | undefined, prefix: string): N[] => {
    const nodes = (children.get(parent) ?? []).map((position, count) => {
      const index = `${prefix}${count}`
      const obj = rows[position]!
      return { ...name(obj), index, children: grow(position, `${index}-`), obj } as unknown as N
    })
    return shape.order === 'asc' ? nodes.reverse() : nodes
  }
  return grow(undefined, '')
}

/** Builds trees from flat rows that name their parents. A row whose parent is missing becomes a root. */
export function transformTreeData<T extends Row>(
  list: readonly T[],
  title = 'title',
  order: Order = 'desc',
  idField = 'id',
  parentField = 'parentid',
): TreeNode<T>[] {
  return buildTree(list, { order, idField, parentField }, (row) => ({ title: fieldOf(row, title) }))
}

export function transformCascaderData<T extends Row>(
  list: readonly T[],
  label = 'label',
  value = 'value',
  order: Order = 'desc',
  idField = 'id',
  parentField = 'parentid',
): CascaderNode<T>[] {
  return buildTree(list, { order, idField, parentField }, (row) => ({
    label: fieldOf(row, label),
    value: fieldOf(row, value),
  }))
}

/** The topmost nodes whose title contains the text. */
export function searchTree<T>(nodes: readonly TreeNode<T>[], text: string): TreeNode<T>[] {
  return nodes.flatMap((node) => (String(node.title ?? '').includes(text) ? [node] : searchTree(node.children, text)))
}

export function getTreeNode<N extends { children: N[] }>(roots: readonly N[], index: string) {
  let parent: N | undefined
  let node: N | undefined
  for (const count of index.split('-')) {
    const next: N | undefined = (node ? node.children : roots)[Number(count)]
    parent = node
    node = next
    if (!node) break
  }
  return { parent, node }
}

import { expect, test } from 'vitest'
import { Utils } from '@/utils'
import { treeColumnsAlong, initialTreePath } from './drill'

// Some children precede their parents: the order of the rows must not matter.
const tree = Utils.transformTreeData([
  { id: 'crack', parentid: 'wall', title: '裂缝' },
  { id: 'wall', parentid: 'house', title: '墙面' },
  { id: 'house', parentid: '', title: '主体' },
  { id: 'roof', parentid: 'house', title: '屋面' },
  { id: 'pit', parentid: '', title: '基坑' },
])
const titles = (path: number[]) =>
  treeColumnsAlong(tree, path).map((column) => column.map(({ title }) => title).join(' '))

test.each([
  [[], ['主体 基坑']],
  [[0], ['主体 基坑', '墙面 屋面']],
  [
    [0, 0, 0],
    ['主体 基坑', '墙面 屋面', '裂缝'],
  ],
  [
    [0, 1],
    ['主体 基坑', '墙面 屋面'],
  ],
  [[1], ['主体 基坑']],
])('the path %j shows the columns %j', (path, columns) => {
  expect(titles(path)).toEqual(columns)
})

test('at first opens the first node, but only if it has children', () => {
  expect([initialTreePath(tree), initialTreePath([...tree].reverse()), initialTreePath([])]).toEqual([[0], [], []])
})

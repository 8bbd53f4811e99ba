import { expect, test } from 'vitest'
import { Utils } from '@/utils'
import { visibleTreeNodes } from './branches'

const tree = Utils.transformTreeData(
  [
    { id: 'c', parentid: 'b' },
    { id: 'b', parentid: 'a' },
    { id: 'a', parentid: '' },
    { id: 'd', parentid: '' },
  ],
  'id',
)

test('returns the nodes under open parents, each with its path in the tree', () => {
  const shown = (open: string[], max = 5) =>
    visibleTreeNodes(tree, max, ({ path }) => open.includes(path)).map(({ node, path }) => `${node.title} ${path}`)
  expect(shown([])).toEqual(['a 0', 'd 1'])
  expect(shown(['0', '0-0', '1'])).toEqual(['a 0', 'b 0-0', 'c 0-0-0', 'd 1'])
  // An open node under a folded parent is hidden, and nodes on the last level don't unfold.
  expect(shown(['0-0'])).toEqual(['a 0', 'd 1'])
  expect(shown(['0', '0-0'], 2)).toEqual(['a 0', 'b 0-0', 'd 1'])
})

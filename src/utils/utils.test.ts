import { describe, expect, it } from 'vitest'
import './prototypes'
import { hash, timeDistance, Utils, weekBounds } from '.'

describe('addresses', () => {
  it.each([
    [{}, true, ''],
    [null, true, ''],
    [{ a: 'x y', b: 1 }, true, '?a=x%20y&b=1'],
    [{ a: null, b: undefined, c: false }, false, 'a=null&c=false'],
  ])('writes %j as a query', (record, withMark, text) => {
    expect(Utils.encodeURLParam(record, withMark)).toBe(text)
  })

  it.each([
    ['page?x=1&y=&z', true, { x: '1', y: null, z: null }],
    ['page', true, {}],
    ['a=%E6%A5%BC&a=50%', false, { a: '50%' }],
  ])('reads the query of %s', (text, isAddress, record) => {
    expect(Utils.decodeURLParam(text, isAddress)).toEqual(record)
  })

  it.each([
    ['a/b/c.tar.gz?x=1', { fullName: 'c.tar.gz', name: 'c.tar', type: 'gz', path: 'a/b' }],
    ['img.png', { fullName: 'img.png', name: 'img', type: 'png', path: '' }],
    ['v1.2/readme', { fullName: 'readme', name: 'readme', type: 'readme', path: 'v1.2' }],
  ])('splits the address %s into its parts', (fullPath, parts) => {
    expect(Utils.decodePathFileInfo(fullPath)).toEqual({ ...parts, fullPath })
  })
})

describe('trees', () => {
  const outline = (nodes: { index: string; title: string; children: never[] }[]): unknown[] =>
    nodes.map(({ index, title, children }) => [index, title, ...outline(children)])
  const row = (id: number | string, parentid?: number | string | null) => ({ id, parentid, title: `${id}` })

  it.each([
    ['a chain', [row(1), row(2, '1'), row(3, 2)], [['0', '1', ['0-0', '2', ['0-0-0', '3']]]]],
    ['children before their parents', [row(3, 2), row(2, 1), row(1)], [['0', '1', ['0-0', '2', ['0-0-0', '3']]]]],
    [
      'a missing parent',
      [row(2, 9), row(1, null)],
      [
        ['0', '2'],
        ['1', '1'],
      ],
    ],
    [
      'rows that name each other',
      [row(1, 2), row(2, 1), row(3, 3)],
      [
        ['0', '1', ['0-0', '2']],
        ['1', '3'],
      ],
    ],
  ])('are built from %s', (_, rows, expected) => {
    expect(outline(Utils.transformTreeData(rows) as never)).toEqual(expected)
  })

  it('have their last rows first in ascending order', () => {
    const roots = Utils.transformTreeData([row(1), row(2), row(3)], 'title', 'asc')
    expect(roots.map(({ index, obj }) => [index, obj.id])).toEqual([
      ['2', 3],
      ['1', 2],
      ['0', 1],
    ])
  })

  it('are searched for the topmost matches, and for a node by its index', () => {
    const roots = Utils.transformTreeData([row(1), row(11, 1), row(2), row(12, 2)])
    expect(Utils.searchTree(roots, '1').map(({ title }) => title)).toEqual(['1', '12'])
    const { parent, node } = Utils.getTreeNode(roots, '1-0')
    expect([parent?.title, node?.title]).toEqual(['2', '12'])
  })
})

it.each([
  ['2.0.1', '2.0.10', -1],
  ['1.10', '1.9', 1],
  ['3.3', '3.3.1', -1],
  ['3.3.1', '3.3', 1],
  ['3.3', '3.3.0', 0],
  ['x.2', '1.2', 0],
])('compares version %s with %s', (a, b, result) => {
  expect(Utils.versionContrast(a, b)).toBe(result)
})

it.each([
  ['a1b2c', 0],
  ['abcdef', 1],
  ['abc123', 2],
  ['abc12#', 3],
  ['______', 0],
  ['', 0],
])('rates the password %s', (text, level) => {
  expect(Utils.Regex.checkCodeLevel(text)).toBe(level)
})

it('a check returns its result or its pattern', () => {
  expect(Utils.Regex.checkPhoneStr('13800000000')).toBe(true)
  expect(Utils.Regex.checkPhoneStr('12800000000')).toBe(false)
  expect(Utils.Regex.checkPhoneStr('', true)).toBeInstanceOf(RegExp)
})

describe('built-in values', () => {
  it.each([
    [12345.678, 3, 2, '12,345.68'],
    [1000, 3, 2, '1,000.00'],
    [-5, 3, 2, '-5.00'],
    [-0.001, 3, 2, '-0.00'],
    [1234.5, 3, 0, '1,234.5'],
    [12345, 2, 0, '1,23,45'],
    [1.005, 3, 2, '1.00'],
  ])('writes the amount %d', (amount, group, decimals, text) => {
    expect(amount.currencyFormat('', group, decimals)).toBe(text)
  })

  it.each([
    ['yyyy/MM/dd hh:mm:ss', '2020/03/05 17:08:09'],
    ['yyyy年MM月dd日', '2020年03月05日'],
    ['hh:mm:ss.ms', '17:08:09.007'],
  ])('writes a date as %s', (pattern, text) => {
    expect(new Date(2020, 2, 5, 17, 8, 9, 7).Format(pattern)).toBe(text)
  })

  it.each([
    [new Date(2024, 0, 1), '2024-01-01', '2024-01-07'],
    [new Date(2024, 2, 3, 23, 59), '2024-02-26', '2024-03-03'],
  ])('returns Monday and Sunday of the week of %s', (date, ...bounds) => {
    expect(weekBounds(date)).toEqual(bounds)
  })

  it.each([
    [30, '不到1分钟'],
    [60 * 61, '1小时1分钟'],
    [86400 * 3 + 60, '3天'],
    [86400 + 7260, '1天2小时'],
  ])('writes a distance of %d seconds, in either direction', (seconds, text) => {
    const [from, to] = [new Date(0), new Date(seconds * 1000)]
    expect([timeDistance(from, to), to.distanceString(from)]).toEqual([text, text])
  })

  it('filters lists and removes duplicates', () => {
    const items = [
      { a: 1, b: 2 },
      { a: 1, b: 3 },
      { a: 2, b: 2 },
    ]
    expect(items.objectFilter({ a: 1, b: 2 })).toEqual([items[0]])
    expect(items.objectFilter('a', 1)).toEqual(items.slice(0, 2))
    const months = [{ month: '03' }, { month: '' }, { month: 0 }, { month: 3 }]
    expect([3, 0].map((month) => months.objectFilter('month', month))).toEqual([[months[0], months[3]], [months[2]]])
    expect(items.unique('a')).toEqual([items[0], items[2]])
    expect([3, 1, 3, 2, 1].unique()).toEqual([3, 1, 2])
  })

  it('keeps its methods out of for…in loops', () => {
    const names: string[] = []
    for (const name in ['only']) names.push(name)
    expect(names).toEqual(['0'])
  })
})

describe('hash', () => {
  it('never changes, since stored files are found by it', () => {
    expect('https://server.test/照片.jpg'.getHash()).toBe('h0u2zrkl0s0qh9s')
  })

  it('differs for texts that differ little, and never reads as a number', () => {
    const hashes = Array.from({ length: 200_000 }, (_, index) => hash(String(1_700_000_000_000 + index)))
    expect(new Set(hashes).size).toBe(hashes.length)
    expect(hashes.every((text) => /^[a-z][a-z\d]+$/.test(text))).toBe(true)
  })
})

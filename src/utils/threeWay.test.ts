import { expect, it } from 'vitest'
import { isSameContent, mergeThreeWay } from './threeWay'

const line = (id: string, count: number) => ({ id, count })

it('new lines of one name by two people stay two lines with `isApart`, and otherwise become one', () => {
  const byName = ({ name }: Record<string, unknown>) => name
  const [mine, hers] = [
    { name: '钢筋', count: 20 },
    { name: '钢筋', count: 30 },
  ]
  expect(mergeThreeWay<object[]>([], [mine], [hers], { idOf: byName, isApart: () => true }).value).toEqual([mine, hers])
  expect(mergeThreeWay<object[]>([], [mine], [hers], { idOf: byName }).value).toEqual([hers])
})

it('two equal new lines of one person stay two lines after an earlier attempt has stored them', () => {
  const byName = ({ name }: Record<string, unknown>) => name
  const [first, second] = [
    { name: '钢筋', count: 20 },
    { name: '钢筋', count: 20 },
  ]
  const arrived = [
    { ...first, id: 1 },
    { ...second, id: 2 },
  ]
  expect(mergeThreeWay<object[]>([], [first, second], arrived, { idOf: byName }).value).toEqual(arrived)
})

it.each<[string, unknown, unknown, unknown, unknown, string[]]>([
  ['two fields', { a: 1, b: 1 }, { a: 2, b: 1 }, { a: 1, b: 3 }, { a: 2, b: 3 }, []],
  ['the same field', { a: 1 }, { a: 2 }, { a: 3 }, { a: 2 }, ['a']],
  ['the same field in the same way', { a: 1 }, { a: 2 }, { a: 2 }, { a: 2 }, []],
  ['a field that one version leaves out', { a: null }, {}, { a: 3 }, { a: 3 }, []],
  [
    'photos that two people add',
    { p: ['1'] },
    { p: ['1', 'mine'] },
    { p: ['1', 'hers'] },
    { p: ['1', 'mine', 'hers'] },
    [],
  ],
  ['a photo that she removes', { p: ['1', '2'] }, { p: ['1', '2', '3'] }, { p: ['2'] }, { p: ['2', '3'] }, []],
  ['a photo that I remove', { p: ['1', '2'] }, { p: ['2'] }, { p: ['1', '2', '3'] }, { p: ['2', '3'] }, []],
  [
    'two lines of a list',
    [line('x', 1), line('y', 1)],
    [line('x', 2), line('y', 1)],
    [line('x', 1), line('y', 3)],
    [line('x', 2), line('y', 3)],
    [],
  ],
  ['one line of a list', [line('x', 1)], [line('x', 2)], [line('x', 3)], [line('x', 2)], ['.x.count']],
  ['a line that both remove', [line('x', 1)], [{ ...line('x', 1), IsDeleted: true }], [], [], []],
  [
    'a line that she removes and I change',
    [line('x', 1), line('y', 1)],
    [line('x', 2), line('y', 1)],
    [],
    [line('x', 2)],
    ['.x'],
  ],
  [
    'photos that one of us removes, whose shown address has changed',
    [
      { id: 'a', path: 'phone' },
      { id: 'b', path: 'phone' },
    ],
    [{ id: 'a', path: 'copy' }],
    [{ id: 'b', path: 'server' }],
    [],
    [],
  ],
  ['a line that I remove and she changes', [line('x', 1)], [], [line('x', 2)], [], ['.x']],
  ['a line that I remove and she only saves', [line('x', 1)], [], [{ ...line('x', 1), UpdateTime: '9:30' }], [], []],
  [
    'a line that I mark as removed and she changes',
    [line('x', 1), line('y', 1)],
    [{ ...line('x', 1), IsDeleted: true }, line('y', 1)],
    [line('x', 2), line('y', 2)],
    [{ ...line('x', 1), IsDeleted: true }, line('y', 2)],
    ['.x'],
  ],
  [
    'a line that she marks as removed and I change',
    [line('x', 1)],
    [line('x', 2)],
    [{ ...line('x', 1), IsDeleted: true }],
    [line('x', 2)],
    ['.x'],
  ],
  [
    'two fields that belong together',
    { total: 9, bad: 1 },
    { total: 10, bad: 1 },
    { total: 9, bad: 2 },
    { total: 10, bad: 1 },
    ['.total,bad'],
  ],
  [
    'an id that she changes and a name that both change',
    { aID: 1, aName: 'A' },
    { aID: 1, aName: 'A2' },
    { aID: 2, aName: 'B' },
    { aID: 2, aName: 'B' },
    [],
  ],
])('merges %s', (_, base, mine, now, value, clashes) => {
  const joined = mergeThreeWay(base, mine, now, { idOf: ({ id }) => id, together: ['total', 'bad'] })
  expect([joined.value, joined.clashes.map(({ path }) => path)]).toEqual([value, clashes])
})

it.each<[string, unknown, unknown, inAnyOrder: boolean, expected: boolean]>([
  ['a field that is left out, and an empty one', { a: 1 }, { a: 1, b: '', c: null }, false, true],
  ['nothing and zero', { a: '' }, { a: 0 }, false, false],
  ['a number as it was typed', { a: 5.5 }, { a: '5.50' }, false, true],
  ['another number', { a: 5.5 }, { a: '5.51' }, false, false],
  ['lines in another order', [line('x', 1), line('y', 1)], [line('y', 1), line('x', 1)], false, false],
  ['lines in another order, with `inAnyOrder`', [line('x', 1), line('y', 1)], [line('y', 1), line('x', 1)], true, true],
  ['a different line, with `inAnyOrder`', [line('x', 1), line('y', 1)], [line('y', 1), line('x', 2)], true, false],
  ['one line more', [line('x', 1)], [line('x', 1), line('y', 1)], true, false],
])('compares two versions: %s', (_, one, other, inAnyOrder, expected) => {
  expect([isSameContent(one, other, inAnyOrder), isSameContent(other, one, inAnyOrder)]).toEqual([expected, expected])
})

import { expect, it, test } from 'vitest'
import type { KeypadKey } from '@/services/measuredQuantity/points'
import { useMeasuredPointEntry } from './pointEntry'

const childItems = ['a', 'b', 'c'].map((id) => ({
  MeasureChildItemID: id,
  MeasureChildItemName: id,
  MeasureItemID: 'wall',
  MeasureItemName: '墙',
  LowerLimit: 0,
  UpperLimit: 5,
  ComparisonMethod: 1,
}))

function start(count: number, method = 1) {
  const entry = useMeasuredPointEntry(() => ({ childItems: childItems.slice(0, count), method }))
  const press = (...keys: KeypadKey[]) => keys.forEach((key) => entry.press(key))
  const values = () => entry.points.map(({ Status, list }) => [Status, ...list.map(({ num }) => num)])
  return { entry, press, values }
}

const at = (left: number) => ({ left, top: 50 })

test('"done" goes to the next value, and closes the point after the last one', () => {
  const { entry, press, values } = start(2)
  entry.place(at(1))
  press(3, 'done')
  expect([entry.focus, entry.current?.Status]).toEqual([1, 0])
  press(6, 'done')
  expect(entry.current).toBeNull()
  entry.place(at(2))
  press(1, 'done')
  expect(entry.isIncomplete).toBe(true)
  entry.place(at(3))
  entry.close()
  // The second and the third point are gone, since each lacked a value.
  expect(values()).toEqual([[2, 3, 6]])
})

test('a reopened point closes after one changed value, unless another value is still missing', () => {
  const { entry, press, values } = start(3)
  entry.place(at(1))
  press(1, 'done', 2, 'done', 3, 'done')
  entry.open(entry.points[0]!)
  press('clear', 4, 'done')
  expect([entry.current, values()]).toEqual([null, [[1, 4, 2, 3]]])
  entry.place(at(2))
  entry.choose(1)
  press(5)
  entry.choose(0)
  press(5, 'done')
  expect(entry.focus).toBe(1)
  entry.open(entry.points[0]!)
  press('clear')
  entry.close()
  expect(entry.points).toEqual([])
})

it.each([
  [0, [1, 3, '', '']],
  [2, [2, 3, '', 9]],
])('with one value per point, opening tab %i keeps the entered values', (tab, kept) => {
  const { entry, press, values } = start(3, 2)
  entry.place(at(1))
  press(3, 'done')
  entry.open(entry.points[0]!)
  entry.choose(2)
  if (tab) press(9)
  entry.open(entry.points[0]!)
  // The chosen tab stays the same for the next point.
  expect(entry.focus).toBe(2)
  expect(values()).toEqual([kept.map((value) => (value === 9 ? '9' : value))])
})

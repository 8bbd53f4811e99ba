/*
 * Checks how many marks `readPlanMarks` keeps from missing, broken or partly null JSON, which must
 * not make it throw.
 */
import { expect, it } from 'vitest'
import { readPlanMarks } from './places'

it.each([
  ['null', null, 0],
  ['a text that was cut off', '[{"left":1,"to', 0],
  ['an object', '{}', 0],
  ['a null beside a mark', '[null,{"left":1,"top":2}]', 1],
])('reading the marks of a record skips invalid ones: %s', (_, ProjectPicTagJson, count) => {
  expect(readPlanMarks({ ProjectPicTagJson })).toHaveLength(count)
})

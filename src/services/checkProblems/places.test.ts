import { expect, it } from 'vitest'
import { marksOf } from './places'

it.each([
  ['nothing', null, 0],
  ['a text that was cut off', '[{"left":1,"to', 0],
  ['something else', '{}', 0],
  ['a gap beside a mark', '[null,{"left":1,"top":2}]', 1],
])('a record opens with the marks that it has, also with %s in their place', (_, ProjectPicTagJson, count) => {
  expect(marksOf({ ProjectPicTagJson })).toHaveLength(count)
})

import { expect, it } from 'vitest'
import { stringifyLongLists } from './json'

it.each([
  [undefined],
  [null],
  ['"\n'],
  [NaN],
  [[]],
  [{}],
  [new Date(0)],
  [() => 1],
  [
    {
      PostContent: {
        rows: [{ a: undefined, b: [1, undefined] }, undefined, null],
        none: undefined,
        '"': 'é',
        at: new Date(0),
      },
      n: -0,
    },
  ],
])('jsonOf returns the same text as JSON.stringify: case %#', (value) => {
  expect(stringifyLongLists(value)).toBe(JSON.stringify(value))
})

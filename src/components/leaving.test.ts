import { expect, it } from 'vitest'
import { textOfContents } from './leaving'

it.each([
  ['an amount typed again', 341.09, '341.09', true],
  ['a field that is emptied again', null, '', true],
  ['a typed 0', null, '0', false],
  ['a typed "true"', true, 'true', false],
])('whether %s leaves the contents unchanged', (_, before, now, isSame) => {
  expect(textOfContents({ lines: [{ value: before }] }) === textOfContents({ lines: [{ value: now }] })).toBe(isSame)
})

import { expect, it } from 'vitest'
import { textOfContents } from './leaving'

it.each([
  ['an amount typed again', 341.09, '341.09', true],
  ['an amount typed with its last 0', 9000.5, '9000.50', true],
  ['a number typed with zeros before it', '7', '007', false],
  ['a field that is emptied again', null, '', true],
  ['a typed 0', null, '0', false],
  ['a typed "true"', true, 'true', false],
])('whether %s leaves the contents unchanged', (_, before, now, isSame) => {
  expect(textOfContents({ lines: [{ value: before }] }) === textOfContents({ lines: [{ value: now }] })).toBe(isSame)
})

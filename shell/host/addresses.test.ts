import { expect, it } from 'vitest'
import { isAddressForOutsideApplication } from './addresses'

it.each([
  ['https://a.test', true],
  ['HTTP://a.test', true],
  ['tel:10086', true],
  ['javascript:alert(1)', false],
  [' javascript:alert(1)', false],
  ['java\nscript:alert(1)', false],
  ['data:text/html,<script>', false],
  ['blob:https://a.test/1', false],
  ['/application/', false],
])('%s leads outside: %s', (address, expected) => {
  expect(isAddressForOutsideApplication(address)).toBe(expected)
})

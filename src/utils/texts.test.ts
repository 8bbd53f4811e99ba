import { expect, it } from 'vitest'
import { shortenText } from './texts'

it.each([
  ['𠮷田', 1, '𠮷…'],
  ['𠮷田', 2, '𠮷田'],
  ['', 1, ''],
])('shortens "%s" to %d letters', (text, letters, short) => {
  expect(shortenText(text, letters)).toBe(short)
})

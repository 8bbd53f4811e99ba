import { expect, it } from 'vitest'
import { wrapText } from './doodle'

it.each<[string, string[]]>([
  ['C30混凝土开裂', ['C30混凝土', '开裂']],
  ['混凝土强C30开裂', ['混凝土强', 'C30开裂']],
  ['ABCDEFGHIJ裂', ['ABCDEFGHIJ', '裂']],
  ['一层\n\n二层', ['一层', '', '二层']],
])('%j breaks between words', (text, lines) => {
  expect(wrapText(text, ({ length }) => length, { usual: 5, most: 6 })).toEqual(lines)
})

import { expect, it } from 'vitest'
import { safeFileName } from './handOver'

it.each([
  ['an ordinary name', '总平面图 (2).dwg', '总平面图 (2).dwg'],
  ['a way out of the folder', '../../.profile', '__.._.profile'],
  ['signs that no name can hold', '..\\a\0b\n.pdf', '__a_b_.pdf'],
  ['letters that turn the others around', '合同\u202Efdp.apk', '合同_fdp.apk'],
  ['a name without end', `${'长'.repeat(5000)}.xlsx`, `${'长'.repeat(60)}.xlsx`],
])('makes a safe file name of %s', (_what, name, expected) => {
  expect(safeFileName(name)).toBe(expected)
})

import { expect, it } from 'vitest'
import '../../../../tests/support/memoryPhone'
import { findReportPointNumberMistake } from './newPoint'

it.each([
  ['', '请输入点位号'],
  ['-3', '请输入正整数'],
  ['3.5', '请输入正整数'],
  ['１', '请输入正整数'],
  ['7', '上报点已存在'],
  ['07', '上报点已存在'],
  ['000', '上报点已存在'],
  ['70', ''],
  ['9007199254740993', ''],
])('a new point with the number "%s" gets the message "%s"', (entry, mistake) => {
  expect(findReportPointNumberMistake(entry, [{ Point: '7' }, { Point: '0' }, { Point: '9007199254740992' }])).toBe(
    mistake,
  )
})

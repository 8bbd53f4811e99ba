import { expect, test } from 'vitest'
import { percentDone } from './percent'

test.each([
  [0, 8, 0],
  [1, 8, 12],
  [7.99, 8, 99],
  [8, 8, 100],
  [9, 8, 100],
  [0, 0, 0],
  [3, 0, 0],
  [29, 50, 58],
  [6, 7, 85],
  [2, 3, 66],
])('%d of %d is %d %%', (done, total, percent) => expect(percentDone(done, total)).toBe(percent))

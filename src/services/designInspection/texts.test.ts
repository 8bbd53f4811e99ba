import { afterEach, expect, it, vi } from 'vitest'
import { withDesignRowTexts } from './texts'

afterEach(() => void vi.useRealTimers())

it.each([
  ['on its last day', '2027-01-08T20:00', { isLate: false, overdueText: '3小时59分钟后逾期' }],
  ['on the day after', '2027-01-09T02:00', { isLate: true, overdueText: '已逾期2小时' }],
])('the deadline of a design problem is a whole day: %s', (_, now, expected) => {
  vi.useFakeTimers({ toFake: ['Date'] }).setSystemTime(now)
  const problem = { Status: 1, RectificationDate: '2027-01-08 00:00:00', ImgUrl: '' }
  expect(withDesignRowTexts(problem as Parameters<typeof withDesignRowTexts>[0])).toMatchObject(expected)
})

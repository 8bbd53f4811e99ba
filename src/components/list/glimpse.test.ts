import { beforeEach, expect, it, vi } from 'vitest'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { noteGlimpse, takeGlimpse } from './glimpse'

const row = {
  innerText: '待整改\n\n 顶板渗水 \n6#楼',
  querySelector: () => ({ naturalWidth: 40, currentSrc: 'blob:ceiling' }),
} as unknown as HTMLElement

beforeEach(() => memoryPhone.reset())

it('the page that a tap opens has the row in sight, and no page that comes otherwise', () => {
  noteGlimpse(row)
  expect(takeGlimpse()).toMatchObject({ picture: 'blob:ceiling', lines: ['待整改', '顶板渗水', '6#楼'] })
  expect(takeGlimpse()).toBeNull()

  vi.useFakeTimers()
  noteGlimpse(row)
  vi.advanceTimersByTime(60_000)
  expect(takeGlimpse()).toBeNull()
  vi.useRealTimers()
})

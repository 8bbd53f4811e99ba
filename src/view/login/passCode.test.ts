import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import '../../../tests/support/memoryPhone'
import { usePasswordResetCode } from './passCode'

vi.mock('@/services/account', () => ({ GetForgetPasswordPassCode: () => Promise.resolve() }))

beforeEach(() => vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

it('another code can be requested after a minute, even if the date of the phone is set back', async () => {
  const scope = effectScope()
  const { secondsLeft, send } = scope.run(usePasswordResetCode)!
  void send('13800000001')
  vi.setSystemTime(Date.now() - 3_600_000)
  await vi.advanceTimersByTimeAsync(58_000)
  expect(secondsLeft.value).toBe(2)
  await vi.advanceTimersByTimeAsync(2000)
  expect(secondsLeft.value).toBe(0)
  scope.stop()
})

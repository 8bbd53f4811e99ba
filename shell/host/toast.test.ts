import { expect, it, vi } from 'vitest'
import { showToast } from './toast'

it('a toast that appears while the user is in another application is still there when he returns', () => {
  vi.useFakeTimers()
  document.body.innerHTML = '<div id="phone"></div>'
  document.elementFromPoint = () => null
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  showToast('提交失败')
  vi.advanceTimersByTime(60_000)
  const said = () => document.querySelector('.phone-toast')?.textContent
  expect(said()).toBe('提交失败')
  hidden.mockReturnValue(false)
  document.dispatchEvent(new Event('visibilitychange'))
  vi.advanceTimersByTime(1000)
  expect(said()).toBe('提交失败')
  vi.advanceTimersByTime(9000)
  expect(said()).toBeUndefined()
  vi.useRealTimers()
})

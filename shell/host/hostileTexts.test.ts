import { beforeEach, expect, it, vi } from 'vitest'
import { HOSTILE_TEXTS, showsHostileTextsAsText } from '../../tests/support/hostileTexts'
import { showBanner } from './banner'
import { HostNativeView } from './nativeView'
import { showNotice } from './notices'
import { showToast } from './toast'

const all = HOSTILE_TEXTS.join('\n')
const phone = () => document.getElementById('phone')!

beforeEach(() => {
  document.body.innerHTML = '<main id="phone"></main>'
})

it.each<[where: string, show: () => void]>([
  ['a toast', () => showToast(all)],
  ['a notification', () => showBanner({ title: all, content: all, tap: () => undefined })],
  ['a notice', () => showNotice({ text: all, detail: all, action: all, run: () => undefined })],
  [
    'a title bar',
    () => {
      const drawings = [{ kind: 'text' as const, id: all, text: all, color: all, family: all }]
      phone().append(
        new HostNativeView(
          { id: all, label: all, box: { top: 0, width: all, height: all }, background: all, drawings },
          () => undefined,
        ).element,
      )
    },
  ],
])('%s shows markup in a text as plain text', (_where, show) => {
  show()
  expect(showsHostileTextsAsText(phone())).toBe(true)
})

it('a toast disappears by itself, however long its text is', () => {
  vi.useFakeTimers()
  showToast('长'.repeat(5000))
  vi.advanceTimersByTime(15_000)
  vi.useRealTimers()
  expect(phone().textContent).toBe('')
})

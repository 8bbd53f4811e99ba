import { afterEach, expect, it, vi } from 'vitest'
import { type App, createApp, h } from 'vue'
import { Loading, PullRefresh } from 'vant'
import '../../../tests/support/memoryPhone'
import ScrollView from './index.vue'

let app: App
afterEach(() => {
  app.unmount()
  vi.useRealTimers()
})

it('ignores taps while its content moves, and accepts them afterwards, even if the clock was set back', () => {
  vi.useFakeTimers()
  const root = document.createElement('div')
  app = createApp({ render: () => h(ScrollView, null, () => h('button')) })
  app.use(PullRefresh).use(Loading).mount(root)
  const button = root.querySelector('button')!
  const heard = vi.fn()
  button.addEventListener('click', heard)
  const moves = Object.assign(new Event('transitionrun', { bubbles: true }), { propertyName: 'transform' })
  root.querySelector('.van-pull-refresh__track')!.dispatchEvent(moves)
  button.click()
  expect(heard).not.toHaveBeenCalled()
  vi.advanceTimersByTime(500)
  vi.setSystemTime(Date.now() - 3_600_000)
  button.click()
  expect(heard).toHaveBeenCalled()
})

import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createApp, h } from 'vue'
import { NativeUtil } from '@/native'
import { installUpdate } from '@/services/appVersion'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import AboutMe from './aboutMe.vue'

vi.mock('@/services/appVersion', () => ({ installUpdate: vi.fn() }))

beforeEach(() => {
  memoryPhone.reset()
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

it.each([
  [1, true],
  [0, false],
])('after a slow check the update is installed %d times if the user keeps waiting: %s', async (times, waits) => {
  vi.mocked(installUpdate).mockClear()
  vi.spyOn(NativeUtil, 'checkApplicationVersion').mockImplementation(
    () =>
      new Promise((resolve) => {
        setTimeout(resolve, 20_000, { data: {}, status: -1 })
      }),
  )
  const root = document.createElement('div')
  const app = createApp(AboutMe)
  app.component('VanCell', () => h('button'))
  app.mount(root)
  root.querySelector('button')!.click()
  await vi.advanceTimersByTimeAsync(5000)
  if (!waits) memoryPhone.views.find((view) => view.layer)!.close()
  await vi.advanceTimersByTimeAsync(20_000)
  expect(installUpdate).toHaveBeenCalledTimes(times)
  app.unmount()
})

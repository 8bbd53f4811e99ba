import { afterEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { useRemoval } from '.'

afterEach(() => { vi.useRealTimers() })

it('lets go of what can not be brought back any more, and of nothing that was', () => {
  vi.useFakeTimers()
  const entries = ['a', 'b', 'c']
  const letGo = vi.fn()
  effectScope().run(() => {
    const removal = useRemoval(() => entries, letGo)
    removal.remove(0)
    removal.remove(0)
    removal.restore()
    expect(letGo).not.toHaveBeenCalled()
    vi.runAllTimers()
    removal.restore()
  })
  expect([entries, letGo.mock.calls]).toEqual([['b', 'c'], [['a']]])
})

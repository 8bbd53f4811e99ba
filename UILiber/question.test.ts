import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it, onTestFinished, vi } from 'vitest'
import { memoryPhone } from '../tests/support/memoryPhone'

it('an unanswered dialog closes after a while, unless the user has typed something in it', async () => {
  memoryPhone.reset()
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const markup = readFileSync(join(import.meta.dirname, 'input.html'), 'utf8')
  async function putAway(hasInput: boolean) {
    vi.resetModules()
    const extras = { inputTitle: '请输入整改内容', inputType: 'text', tips: '', max: null, warnTip: '' }
    const page = (memoryPhone.current = memoryPhone.create({ id: 'input', address: '', extras }))
    document.body.innerHTML = /<body>(.*)<script/s.exec(markup)![1]!
    await import('./input')
    page.hasInput = hasInput
    vi.advanceTimersByTime(3_600_000)
    return page
  }
  expect((await putAway(false)).closed).toBe(true)
  expect((await putAway(true)).closed).toBe(false)
})

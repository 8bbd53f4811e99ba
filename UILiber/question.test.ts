import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { memoryPhone } from '../tests/support/memoryPhone'

beforeEach(() => memoryPhone.reset())

async function openInput(start = '') {
  vi.resetModules()
  const markup = readFileSync(join(import.meta.dirname, 'input.html'), 'utf8')
  const extras = { inputTitle: '请输入整改内容', inputType: 'text', tips: '', max: null, warnTip: '', start }
  const page = (memoryPhone.current = memoryPhone.create({ id: 'input', address: '', extras }))
  document.body.innerHTML = /<body>(.*)<script/s.exec(markup)![1]!
  await import('./input')
  return page
}

it('an unanswered dialog closes after a while, unless the user has typed something in it', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  async function putAway(hasInput: boolean) {
    const page = await openInput()
    page.hasInput = hasInput
    vi.advanceTimersByTime(3_600_000)
    return page
  }
  expect((await putAway(false)).closed).toBe(true)
  expect((await putAway(true)).closed).toBe(false)
})

it('a text with which the dialog opens is kept if the user only confirms it', async () => {
  const page = await openInput('东侧')
  const opener = (page.opener = memoryPhone.create({ id: 'form', address: '' }))
  document.querySelector('form')!.requestSubmit()
  expect(opener.calls[0]?.at(-1)).toBe('东侧')
})

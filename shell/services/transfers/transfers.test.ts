import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { Files } from '../../types'
import { browserTransfers } from '.'

class FakeRequest extends EventTarget {
  upload = new EventTarget()
  status = 0
  responseText = ''
  open = vi.fn()
  send = vi.fn()
  abort() { this.dispatchEvent(new Event('loadend')) }
  finish() {
    this.status = 200
    this.abort()
  }
}

let request: FakeRequest
const newRequest = vi.fn(function () { return (request = new FakeRequest()) })
const page = { XMLHttpRequest: newRequest, Promise } as unknown as Window & typeof globalThis

beforeEach(() => { vi.useFakeTimers() })
afterEach(() => { vi.useRealTimers() })

const minute = 60_000

it.each([
  ['is stored', () => Promise.resolve(), 200],
  ['finds no room', () => Promise.reject(new Error('any')), 'QuotaExceededError'],
])('a file that has come %s', async (_case, write, outcome) => {
  vi.useRealTimers()
  const browser = Object.assign(Object.create(globalThis) as typeof page, { fetch: () => Promise.resolve(new Response('x')) })
  const answer = browserTransfers(browser, { write } as unknown as Files).download('https://files.test/', 'a.pdf')
  expect(await answer.catch(({ name }: Error) => name)).toBe(outcome)
})

it.each([
  ['moves slowly', ['progress', 'progress', 'progress', 'progress', 'progress', 'progress'], minute / 3, 200],
  ['stands still', ['progress', ''], minute / 2, 0],
  ['is sent, while the server works', ['load', ''], minute / 2, 200],
  ['is sent, and the server is gone', ['load', '', ''], minute, 0],
])('a transfer that %s', async (_case, events, pause, status) => {
  const answer = browserTransfers(page, {} as Files).send({ address: 'https://files.test/' })
  for (const event of events) {
    if (event) request.upload.dispatchEvent(new Event(event))
    await vi.advanceTimersByTimeAsync(pause)
  }
  request.finish()
  expect((await answer).status).toBe(status)
})

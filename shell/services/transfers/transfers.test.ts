/*
 * Checks how downloads and uploads end when storing fails, a file is too large or the connection
 * stalls. Downloads read a real `Response` from a stubbed `fetch` and switch back to real timers.
 * Uploads run against a fake request: the test dispatches its events by hand, advances the fake
 * clock between them and then calls `finish`.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { Files } from '../../types'
import { phoneClearedError } from '../fullPhone'
import { createBrowserTransfers } from '.'

class FakeRequest extends EventTarget {
  upload = new EventTarget()
  status = 0
  responseText = ''
  open = vi.fn()
  send = vi.fn()
  /**
   * Leaves `status` at 0, so an upload that is aborted before `finish` ends with 0, and the later
   * 200 can't change its answer.
   */
  abort() {
    this.dispatchEvent(new Event('loadend'))
  }
  finish() {
    this.status = 200
    this.abort()
  }
}

let request: FakeRequest
/**
 * An arrow function can't be called with `new`. The object returned here becomes the result of
 * `new`, so `request` is the one that the upload uses.
 */
const newRequest = vi.fn(function () {
  return (request = new FakeRequest())
})
const page = { XMLHttpRequest: newRequest, Promise } as unknown as Window & typeof globalThis

/** A window whose `fetch` returns this body. The global `fetch`, which other tests need, stays as it is. */
const browserThatFetches = (body: BodyInit) =>
  Object.create(globalThis, { fetch: { value: () => Promise.resolve(new Response(body)) } }) as typeof page

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

const minute = 60_000

it.each([
  ['is stored', () => Promise.resolve(), 200],
  ['finds no room', () => Promise.reject(new Error('any')), 'QuotaExceededError'],
  ['finds the phone cleared', () => Promise.reject(phoneClearedError()), 'ClearedError'],
])('a complete download %s', async (_case, write, outcome) => {
  vi.useRealTimers()
  const browser = browserThatFetches('x')
  const answer = createBrowserTransfers(browser, { write } as unknown as Files).download('https://files.test/', 'a.pdf')
  expect(await answer.catch(({ name }: Error) => name)).toBe(outcome)
})

it('a download that exceeds its size limit is stopped early', async () => {
  vi.useRealTimers()
  let chunksSent = 0
  const endless = new ReadableStream({
    pull(controller) {
      controller.enqueue(new Uint8Array(1000))
      chunksSent++
    },
  })
  const browser = browserThatFetches(endless)
  const { download } = createBrowserTransfers(browser, { write: vi.fn() } as unknown as Files)
  expect(await download('https://files.test/', 'a.jpg', undefined, { size: 5000 })).toBe(413)
  // The sixth chunk of 1000 bytes exceeds the limit of 5000. The bound of 20 leaves room for
  // chunks produced ahead of the reader.
  expect(chunksSent).toBeLessThan(20)
})

/** Numbers are the bytes sent so far, texts are events of the upload. */
it.each<[string, (number | string)[], number, number]>([
  ['moves slowly', [1, 2, 3, 4, 5, 6].map((count) => count * 2000), minute / 3, 200],
  ['brings a byte now and then', [1, 2, 3, 4, 5, 6], minute / 3, 0],
  ['stands still', [1000, ''], minute / 2, 0],
  ['is sent, while the server works', ['load', ''], minute / 2, 200],
  ['is sent, and the server is gone', ['load', '', ''], minute, 0],
])('ends with the right status: an upload that %s', async (_case, events, pause, status) => {
  const answer = createBrowserTransfers(page, {} as Files).send({ address: 'https://files.test/' })
  for (const event of events) {
    if (typeof event === 'number') request.upload.dispatchEvent(new ProgressEvent('progress', { loaded: event }))
    else if (event) request.upload.dispatchEvent(new Event(event))
    // Six rounds of 20 s make 2 minutes: 2000 bytes a round keep the upload alive, 1 byte a round
    // doesn't. After `load`, 60 s of silence are accepted, 180 s aren't.
    await vi.advanceTimersByTimeAsync(pause)
  }
  request.finish()
  expect((await answer).status).toBe(status)
})

it('an upload that was completed while the browser had paused the page counts as sent', async () => {
  const answer = createBrowserTransfers(page, {} as Files).send({ address: 'https://files.test/' })
  const now = performance.now()
  // The clock jumps ahead by 5 minutes while the timers advance by only 30 s, as if no timer had
  // run during a pause.
  vi.spyOn(performance, 'now').mockReturnValue(now + 5 * minute)
  await vi.advanceTimersByTimeAsync(minute / 2)
  vi.mocked(performance.now).mockRestore()
  request.finish()
  expect((await answer).status).toBe(200)
})

import { afterEach, expect, it, vi } from 'vitest'
import { PartUploads } from './partUploads'

vi.mock('../http/body', () => ({ MAX_FILE_BYTES: 30_000 }))

const CONTENT = Buffer.alloc(10_000)
const KEY = 'a.mp4'

afterEach(() => {
  vi.useRealTimers()
})

it('unfinished uploads have a common size limit, and are deleted after a while', () => {
  vi.useFakeTimers()
  const uploads = new PartUploads()
  const fill = () => {
    for (let file = 0; file < 10; file++) {
      const id = uploads.begin(KEY)
      for (const number of [1, 2]) uploads.add(id, KEY, number, CONTENT)
    }
  }
  expect(fill).toThrow('SlowDown')
  vi.advanceTimersByTime(16 * 60 * 1000)
  const id = uploads.begin(KEY)
  const tag = uploads.add(id, KEY, 1, Buffer.from('film'))
  const part = `<PartNumber>1</PartNumber><ETag>${tag}</ETag>`
  expect(() => uploads.join(id, KEY, part.repeat(2))).toThrow('InvalidPart')
  expect(uploads.join(id, KEY, part).toString()).toBe('film')
})

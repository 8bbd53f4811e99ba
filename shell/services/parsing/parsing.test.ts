import { expect, it, vi } from 'vitest'
import { createResponseParser } from '.'

it('a large response is parsed even when the worker cannot be loaded', async () => {
  class MissingWorker extends EventTarget {
    constructor() {
      super()
      setTimeout(() => this.dispatchEvent(new Event('error')))
    }
  }
  vi.stubGlobal('Worker', MissingWorker)
  const read = createResponseParser()(window)
  const content = new Blob(['{"rows":[{"name":"楼"}]}'])
  const answers = await Promise.all([read(content, { listField: 'rows' }), read(content, { listField: 'rows' })])
  for (const { responseWithoutRows, sliceCounts, readSlice } of answers) {
    expect([responseWithoutRows, sliceCounts]).toEqual([{ rows: [] }, { rows: 1 }])
    expect(await readSlice('rows', 0)).toEqual([{ name: '楼' }])
  }
  await expect(read(new Blob(['<html>']), { listField: 'rows' })).rejects.toThrow()
})

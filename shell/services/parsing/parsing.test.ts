import { expect, it, vi } from 'vitest'
import { reader } from '.'

it('a large response is parsed even when the worker cannot be loaded', async () => {
  class MissingWorker extends EventTarget {
    constructor() {
      super()
      setTimeout(() => this.dispatchEvent(new Event('error')))
    }
  }
  vi.stubGlobal('Worker', MissingWorker)
  const read = reader()(window)
  const content = new Blob(['{"rows":[{"name":"楼"}]}'])
  const answers = await Promise.all([read(content, { field: 'rows' }), read(content, { field: 'rows' })])
  for (const { answer, slices, rows } of answers) {
    expect([answer, slices]).toEqual([{ rows: [] }, { rows: 1 }])
    expect(await rows('rows', 0)).toEqual([{ name: '楼' }])
  }
  await expect(read(new Blob(['<html>']), { field: 'rows' })).rejects.toThrow()
})

import { expect, it, vi } from 'vitest'
import { reader } from '.'

it('a long text is read also where the worker is not on the phone yet', async () => {
  class MissingWorker extends EventTarget {
    postMessage = () => setTimeout(() => this.dispatchEvent(new Event('error')))
  }
  vi.stubGlobal('Worker', MissingWorker)
  const { parse, bytesOf } = reader()(window)
  const rows = Array.from({ length: 2000 }, (_, id) => ({ id, name: '楼' }))
  const json = new TextEncoder().encode(JSON.stringify(rows))
  expect(await Promise.all([parse(json), parse(json)])).toEqual([rows, rows])
  expect(await parse(json)).toEqual(rows)
  expect(await bytesOf(new Blob([json]))).toEqual(json)
  await expect(parse(json.subarray(1))).rejects.toThrow(SyntaxError)
})

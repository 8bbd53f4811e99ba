import { afterEach, expect, it, vi } from 'vitest'
import { openFileStore } from './files'

/**
 * A browser's cache on a full disk: it first deletes the earlier file, and then throws an error that doesn't tell why.
 */
function fullingCache(room: number) {
  const entries = new Map<string, Blob>()
  return {
    match: (address: string) => Promise.resolve(entries.has(address) ? new Response(entries.get(address)) : undefined),
    keys: (address: string) => Promise.resolve(entries.has(address) ? [address] : []),
    delete: (address: string) => Promise.resolve(entries.delete(address)),
    async put(address: string, answer: Response) {
      entries.delete(address)
      const content = await answer.blob()
      const used = [...entries.values()].reduce((sum, { size }) => sum + size, 0)
      if (used + content.size > room)
        throw Object.assign(new Error('Unexpected internal error'), { name: 'UnknownError' })
      entries.set(address, content)
    },
  }
}

afterEach(() => {
  vi.unstubAllGlobals()
})

it('a file keeps its content when there is no space for the new one, and the error tells why', async () => {
  vi.stubGlobal('caches', { open: () => Promise.resolve(fullingCache(10)), has: () => Promise.resolve(true) })
  const files = await openFileStore()
  await files.write('_doc/fore.png', new Blob(['old']))
  await expect(files.write('_doc/fore.png', new Blob(['much too long']))).rejects.toThrow('手机存储空间不足')
  expect(await (await files.read('_doc/fore.png'))?.text()).toBe('old')
  await files.write('_doc/fore.png', new Blob(['new']))
  expect(await (await files.read('_doc/fore.png'))?.text()).toBe('new')
})

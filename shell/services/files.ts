import type { Files } from '../types'
import { isShown, typeOf } from './fileTypes'

/** The service worker answers from this cache, so that a page can show a file by its address. */
const FILES_CACHE = 'phone-files'

const address = (path: string) => `/${path}`
const isUnder = (path: string, folder: string) => path === folder || path.startsWith(`${folder.replace(/\/$/, '')}/`)

function explainFullStorage(error: Error): never {
  if (error.name !== 'QuotaExceededError') throw error
  throw Object.assign(new Error('手机存储空间不足', { cause: error }), { name: error.name })
}

/** Whoever opens the file at its address finds nothing in it that could run. */
async function headersOf(content: Blob): Promise<Record<string, string>> {
  const type = await typeOf(content)
  return {
    'content-type': type, 'content-length': String(content.size), 'x-content-type-options': 'nosniff',
    'content-security-policy': "sandbox; default-src 'none'; img-src 'self'; media-src 'self'; style-src 'unsafe-inline'",
    ...(!isShown(type) && { 'content-disposition': 'attachment' }),
  }
}

export async function openFiles(): Promise<Files> {
  const cache = await caches.open(FILES_CACHE)
  const paths = async () =>
    (await cache.keys()).map((request) => decodeURIComponent(new URL(request.url).pathname.slice(1)))
  return {
    exists: async (path) => Boolean(await cache.match(address(path))),
    read: async (path) => (await (await cache.match(address(path)))?.blob()) ?? null,
    write: async (path, content) =>
      cache.put(address(path), new Response(content, { headers: await headersOf(content) })).catch(explainFullStorage),
    list: async (folder) => (await paths()).filter((path) => isUnder(path, folder)),
    async remove(path, keep = []) {
      if (!keep.length && (await cache.delete(address(path)))) return
      const doomed = (await paths())
        .filter((each) => isUnder(each, path) && !keep.some((kept) => isUnder(each, kept)))
      await Promise.all(doomed.map((each) => cache.delete(address(each))))
    },
  }
}

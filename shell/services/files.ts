import type { Files } from '../types'
import { isViewableFileType, detectFileType } from './fileTypes'
import { phoneClearedError, phoneFullError, isCacheFullError } from './fullPhone'

/** The service worker reads the same cache, so that a page can show a file by its address. */
const FILES_CACHE = 'phone-files'

const address = (path: string) => `/${path}`
const isUnder = (path: string, folder: string) => path === folder || path.startsWith(`${folder.replace(/\/$/, '')}/`)

async function explainFailure(error: Error): Promise<never> {
  if (!(await caches.has(FILES_CACHE))) throw phoneClearedError(error)
  throw isCacheFullError(error) ? phoneFullError(error) : error
}

/** Headers that keep a browser from running scripts in a file that is opened at its address. */
async function headersOf(content: Blob): Promise<Record<string, string>> {
  const type = await detectFileType(content)
  return {
    'content-type': type,
    'content-length': String(content.size),
    'x-content-type-options': 'nosniff',
    'content-security-policy':
      "sandbox; default-src 'none'; img-src 'self'; media-src 'self'; style-src 'unsafe-inline'",
    ...(!isViewableFileType(type) && { 'content-disposition': 'attachment' }),
  }
}

export async function openFileStore(): Promise<Files> {
  const cache = await caches.open(FILES_CACHE)
  const paths = async () =>
    (await cache.keys()).map((request) => decodeURIComponent(new URL(request.url).pathname.slice(1)))
  async function store(path: string, content: Blob) {
    const headers = await headersOf(content)
    const put = (name: string) => cache.put(address(name), new Response(content, { headers }))
    // Stores the content under another name first: on a full disk, the browser would delete the earlier file and then
    // fail.
    if ((await cache.keys(address(path))).length) {
      const trial = `${path}.trial`
      await put(trial)
      await cache.delete(address(trial))
    }
    await put(path)
  }
  return {
    exists: async (path) => Boolean(await cache.match(address(path))),
    read: async (path) => (await (await cache.match(address(path)))?.blob()) ?? null,
    write: (path, content) => store(path, content).catch(explainFailure),
    list: async (folder) => (await paths()).filter((path) => isUnder(path, folder)),
    async remove(path, keep = []) {
      if (!keep.length && (await cache.delete(address(path)))) return
      const doomed = (await paths()).filter((each) => isUnder(each, path) && !keep.some((kept) => isUnder(each, kept)))
      await Promise.all(doomed.map((each) => cache.delete(address(each))))
    },
  }
}

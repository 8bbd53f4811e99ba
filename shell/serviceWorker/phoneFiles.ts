const FILES = 'phone-files'

export const isPhoneFile = (path: string) => /^\/_(doc|downloads|documents)\//.test(path)

/** Returns the part of a file that the browser asks for: it loads videos in pieces. */
async function ranged(response: Response, range: string): Promise<Response> {
  const blob = await response.blob()
  const [, from, to] = /^bytes=(\d*)-(\d*)$/.exec(range) ?? []
  const start = from ? Number(from) : blob.size - Number(to)
  const end = from && to ? Math.min(Number(to), blob.size - 1) : blob.size - 1
  return new Response(blob.slice(start, end + 1), {
    status: 206,
    headers: {
      ...Object.fromEntries(response.headers),
      'content-length': String(end + 1 - start),
      'content-range': `bytes ${start}-${end}/${blob.size}`,
      'accept-ranges': 'bytes',
    },
  })
}

export async function respondWithPhoneFile(request: Request, path: string): Promise<Response> {
  const stored = await (await caches.open(FILES)).match(path)
  if (!stored) return new Response('', { status: 404 })
  const range = request.headers.get('range')
  return range ? ranged(stored, range) : stored
}

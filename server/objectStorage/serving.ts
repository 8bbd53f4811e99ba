import type { HttpExchange } from '../http/handler'
import { fileKeyAt, storagePath } from './credentials'
import type { FileStore, StoredObject } from './files'
import { processPicture } from './pictures'

/** The name of a thumbnail: that of its picture, with the largest width and height, e.g. "….jpg_100_100.jpg". */
const thumbnailName = /^(.+)_(\d+)_(\d+)\.\w+$/

async function findFile(files: FileStore, path: string, process: string | null): Promise<StoredObject | null> {
  const key = fileKeyAt(path)
  const stored = await files.get(key)
  if (stored) return process ? processPicture(stored, process, files) : stored
  const [, original, width, height] = thumbnailName.exec(key) ?? []
  const resize = `resize,m_lfit,w_${width},h_${height}`
  return original ? findFile(files, storagePath + original, `${process ?? 'image'}/${resize}`) : null
}

/**
 * Sends a stored file, or the range of it that a player requests. Pictures are processed first if their address demands
 * it.
 */
export async function serveStoredFile(
  files: FileStore,
  { request, response, path, query }: HttpExchange,
): Promise<void> {
  const found = await findFile(files, path, query.get('x-oss-process')).catch(() => undefined)
  if (!found) return void response.writeHead(found === null ? 404 : 400).end()
  const { content, type } = found
  // Uploaded files must not run as pages or scripts of this server.
  response.setHeader('Content-Security-Policy', 'sandbox')
  response.setHeader('X-Content-Type-Options', 'nosniff')
  response.setHeader('Cache-Control', 'public, max-age=31536000, immutable')
  response.setHeader('Content-Type', type.startsWith('text/javascript') ? 'application/octet-stream' : type)
  response.setHeader('Accept-Ranges', 'bytes')
  const [, from, to] = /^bytes=(\d*)-(\d*)$/.exec(request.headers.range ?? '') ?? []
  const start = from ? Number(from) : to ? Math.max(0, content.length - Number(to)) : 0
  const end = from && to ? Math.min(Number(to) + 1, content.length) : content.length
  if (start >= end && content.length) {
    return void response.writeHead(416, { 'Content-Range': `bytes */${content.length}` }).end()
  }
  const isPiece = Boolean(from || to)
  if (isPiece) response.setHeader('Content-Range', `bytes ${start}-${end - 1}/${content.length}`)
  response.writeHead(isPiece ? 206 : 200, { 'Content-Length': end - start })
  response.end(request.method === 'HEAD' ? undefined : content.subarray(start, end))
}

import { createReadStream } from 'node:fs'
import { readFile, stat } from 'node:fs/promises'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { extname, join, sep } from 'node:path'
import { pipeline } from 'node:stream/promises'
import type { MenuSetting, Settings } from '../../shell/types'
import { cloudVideoPath } from '../cameras/cloudVideo'
import { sampleId } from '../company/records'
import menu from '../menu.json' with { type: 'json' }
import { officeViewerPath } from '../website/officeViewer'

const contentTypes: Record<string, string> = {
  '.css': 'text/css; charset=utf-8',
  '.gif': 'image/gif',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpeg': 'image/jpeg',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.map': 'application/json; charset=utf-8',
  '.mp3': 'audio/mpeg',
  '.mp4': 'video/mp4',
  '.pdf': 'application/pdf',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.ttf': 'font/ttf',
  '.txt': 'text/plain; charset=utf-8',
  '.wasm': 'application/wasm',
  '.webmanifest': 'application/manifest+json; charset=utf-8',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
}

export const contentTypeOf = (path: string) => contentTypes[extname(path).toLowerCase()] ?? 'application/octet-stream'

/**
 * Serves a file of the built application. Browsers may keep files under /assets/ for good, since their names change
 * with their content.
 */
export async function serveApplicationFile(
  folder: string,
  path: string,
  request: IncomingMessage,
  response: ServerResponse,
) {
  const file = await findFile(folder, path)
  if (!file) {
    response.writeHead(404, { 'Content-Type': 'text/plain; charset=utf-8' }).end('Not found')
    return
  }
  // Keeps other sites from showing the application in a frame, where they could misuse the user's taps.
  response.setHeader('Content-Security-Policy', "frame-ancestors 'self'")
  response.setHeader('ETag', file.etag)
  response.setHeader('Cache-Control', path.startsWith('/assets/') ? 'public, max-age=31536000, immutable' : 'no-cache')
  if (request.headers['if-none-match'] === file.etag) {
    response.writeHead(304).end()
    return
  }
  response.writeHead(200, {
    'Content-Type': contentTypeOf(file.path),
    'Content-Length': file.size,
  })
  if (request.method === 'HEAD') response.end()
  else await pipeline(createReadStream(file.path), response)
}

/** Services that only the sample server has. */
const services = { officeViewer: officeViewerPath, videoService: cloudVideoPath }

/** Opens a sample record, so it isn't in menu.json, from which other sites copy their entries. */
const scoredInspection: MenuSetting = {
  group: '更多业务',
  route: 'specialInspection',
  right: '800108',
  icon: 'icon-zhuanxiangjiancha',
  name: '专项评分',
  query: { ID: sampleId('scored inspection batch') },
}

/** Serves settings.json with the services and the additional workbench entries of the sample site. */
export async function serveSettings(folder: string, response: ServerResponse) {
  const path = join(folder, 'settings.json')
  const settings = JSON.parse(await readFile(path, 'utf8')) as Settings
  const entries = [...(settings.menu ?? []), ...menu, scoredInspection]
  response.writeHead(200, { 'Content-Type': contentTypeOf(path), 'Cache-Control': 'no-cache' })
  response.end(JSON.stringify({ ...services, ...settings, menu: entries }, null, 2))
}

async function findFile(folder: string, path: string) {
  const full = join(folder, path.endsWith('/') ? path + 'index.html' : path)
  if (!full.startsWith(join(folder, sep)) || full.includes('\0')) return null
  const found = await stat(full).catch(() => null)
  if (!found?.isFile()) return null
  return { path: full, size: found.size, etag: `"${found.size.toString(36)}-${found.mtimeMs.toString(36)}"` }
}

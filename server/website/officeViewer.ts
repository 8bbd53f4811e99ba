import { execFile } from 'node:child_process'
import { join } from 'node:path'
import { promisify } from 'node:util'
import type { HttpExchange } from '../http/handler'
import { fileKeyAt } from '../objectStorage/credentials'
import type { FileStore } from '../objectStorage/files'

/** A viewer that shows stored documents and tables as pages. */
export const officeViewerPath = '/Morv.OfficeViewer'
const address = `${officeViewerPath}/op/view.aspx`

export const isOfficeViewerPath = (path: string) => path === address

const program = join(import.meta.dirname, 'convertOffice.mjs')
const LIMITS = { timeout: 60_000, maxBuffer: 300_000_000 }
const MEMORY = '--max-old-space-size=512'

/**
 * Resolves when the previous document is converted. The next document waits for this, so that only one at a time takes
 * memory.
 */
let former: Promise<unknown> = Promise.resolve()

function write(type: string, content: Buffer): Promise<string> {
  const html = former.then(async () => {
    const running = promisify(execFile)(process.execPath, [MEMORY, program, type], LIMITS)
    // Ignores write errors: the process may end before it has read the whole document.
    running.child.stdin!.on('error', () => undefined).end(content)
    return (await running).stdout
  })
  former = html.catch(() => undefined)
  return html
}

const keyOf = (source: string) =>
  fileKeyAt(source.startsWith('http') ? decodeURIComponent(new URL(source).pathname) : source)

async function convert(files: FileStore, key: string): Promise<string> {
  const type = key.split('.').at(-1)?.toLowerCase() ?? ''
  const stored = ['docx', 'xlsx'].includes(type) ? await files.get(key).catch(() => null) : null
  if (!stored) return '<p>无法预览这个文件，请下载后打开。</p>'
  return write(type, stored.content)
    .then(withoutTargets)
    .catch(() => '<p>文件已损坏，无法预览。</p>')
}

/** Removes the `target` of links: it could make a link open in place of the document instead of in a new tab. */
const withoutTargets = (content: string) => content.replace(/(<a\b[^>]*?) target="[^"]*"/g, '$1')

const style = `body { margin: 0; padding: 16px 16px 80px; color: #303030; font: 16px/1.7 system-ui, sans-serif; overflow-wrap: anywhere }
  table { border-collapse: collapse } td { padding: 4px 8px; border: 1px solid #d9e0e6 } img { max-width: 100% }`

export async function showOfficeFile(files: FileStore, { response, query }: HttpExchange): Promise<void> {
  const content = await convert(files, keyOf(query.get('src') ?? ''))
  // Documents can't run scripts or load anything. Their links open a new tab, which shows the address.
  response.setHeader(
    'Content-Security-Policy',
    "sandbox allow-popups allow-popups-to-escape-sandbox; default-src 'none'; img-src data:; style-src 'unsafe-inline'",
  )
  response.setHeader('Content-Type', 'text/html; charset=utf-8')
  response.end(
    `<!doctype html><html lang="zh-CN"><meta charset="utf-8"><meta name="viewport" content="width=device-width">` +
      `<base target="_blank"><title>文档预览</title><style>${style}</style><body>${content}</body></html>`,
  )
}

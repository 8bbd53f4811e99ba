import { execFile } from 'node:child_process'
import { join } from 'node:path'
import { promisify } from 'node:util'
import type { Exchange } from '../http/handler'
import { keyAt } from '../objectStorage/credentials'
import type { FileStore } from '../objectStorage/files'

/** Shows documents and tables of the storage as pages; `settings.json` names it as the viewer. */
const address = '/Morv.OfficeViewer/op/view.aspx'

export const isOfficePath = (path: string) => path === address

const program = join(import.meta.dirname, 'convertOffice.mjs')
const LIMITS = { timeout: 60_000, maxBuffer: 300_000_000 }
const MEMORY = '--max-old-space-size=512'

/** The former documents; the next one waits for them, so that many at once take no more memory than one. */
let former: Promise<unknown> = Promise.resolve()

function write(type: string, content: Buffer): Promise<string> {
  const html = former.then(async () => {
    const running = promisify(execFile)(process.execPath, [MEMORY, program, type], LIMITS)
    // It may have given up before it has read everything.
    running.child.stdin!.on('error', () => undefined).end(content)
    return (await running).stdout
  })
  former = html.catch(() => undefined)
  return html
}

const keyOf = (source: string) =>
  keyAt(source.startsWith('http') ? decodeURIComponent(new URL(source).pathname) : source)

async function convert(files: FileStore, key: string): Promise<string> {
  const type = key.split('.').at(-1)?.toLowerCase() ?? ''
  const stored = ['docx', 'xlsx'].includes(type) ? await files.get(key).catch(() => null) : null
  if (!stored) return '<p>无法预览这个文件，请下载后打开。</p>'
  return write(type, stored.content)
    .then(withoutTargets)
    .catch(() => '<p>文件已损坏，无法预览。</p>')
}

/** A link in a document says where it opens, and would open here. */
const withoutTargets = (content: string) => content.replace(/(<a\b[^>]*?) target="[^"]*"/g, '$1')

const style = `body { margin: 0; padding: 16px 16px 80px; color: #303030; font: 16px/1.7 system-ui, sans-serif; overflow-wrap: anywhere }
  table { border-collapse: collapse } td { padding: 4px 8px; border: 1px solid #d9e0e6 } img { max-width: 100% }`

export async function showOfficeFile(files: FileStore, { response, query }: Exchange): Promise<void> {
  const content = await convert(files, keyOf(query.get('src') ?? ''))
  // What somebody has put into a document stays text and pictures, and its links lead to a tab that shows their address.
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

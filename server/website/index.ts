import type { HttpExchange } from '../http/handler'
import { collectionPage } from './collection'
import { customerServicePage } from './customerService'
import { invoicesPage } from './invoices'
import { renderWebsitePage } from './layout'
import { websitePages } from './pages'
import { drawPhotoTaskQrCode, photoTaskPage } from './photoTask'

const base = '/Morv.Html.Website/'

/**
 * Whether an address belongs to the company's web site: pages that the application opens, and pages for a computer at a
 * desk.
 */
export const isWebSitePath = (path: string) => path.startsWith(base)

const style = `
  dt { margin-top: 12px; color: #5a6570; font-size: 14px; }
  .state { color: #b46400; font-weight: 600; }`

/**
 * Runs in the browser and shows the page that the address names after its "#". The server can't do that: browsers don't
 * send that part.
 */
function showPage(pages: typeof websitePages) {
  const [route = '', query] = location.hash.replace(/^#\/?/, '').split('?')
  const page = Object.hasOwn(pages, route) ? pages[route] : undefined
  const { title, content } = page ?? { title: '网页不存在', content: '<p>示例网站没有这个网页。</p>' }
  document.title = document.querySelector('h1')!.textContent = title
  const main = document.querySelector('main')!
  // eslint-disable-next-line no-restricted-syntax -- the pages are constants of this site, without user input
  main.innerHTML = content
  for (const element of main.querySelectorAll('dd')) {
    if (element.textContent === '{id}') element.textContent = new URLSearchParams(query).get('id')
  }
}

/** The page that shows one of `websitePages`, e.g. at the address "HybirdAPP/#/privacyDeclaration". */
const applicationPage = renderWebsitePage({
  title: 'Lumeda',
  style,
  script: `(${showPage.toString()})(${JSON.stringify(websitePages).replaceAll('<', '\\u003c')})`,
})

function find(path: string): [type: string, content: string] | null {
  const [, AUFTID] = /^photoTask\/([\w-]+)\.svg$/.exec(path) ?? []
  if (AUFTID) return ['image/svg+xml', drawPhotoTaskQrCode(AUFTID)]
  if (path === 'invoices') return ['text/html; charset=utf-8', invoicesPage]
  if (path === 'collection') return ['text/html; charset=utf-8', collectionPage]
  if (path === 'customerService') return ['text/html; charset=utf-8', customerServicePage]
  if (path === 'photoTask') return ['text/html; charset=utf-8', photoTaskPage]
  return path.startsWith('HybirdAPP/') ? ['text/html; charset=utf-8', applicationPage] : null
}

export function serveWebSitePage({ response, path }: HttpExchange): void {
  const [type, content] = find(path.slice(base.length)) ?? []
  if (type) response.writeHead(200, { 'Content-Type': type }).end(content)
  else response.writeHead(404).end()
}

import { sitePages } from './pages'

/** The company's web site, of which the application opens single pages: "…/HybirdAPP/#/privacyDeclaration". */
export const isWebSitePath = (path: string) => path.startsWith('/Morv.Html.Website/HybirdAPP/')

const style = `
  body { margin: 0 auto; max-width: 640px; color: #303030; font: 16px/1.7 system-ui, sans-serif; }
  /* The phone lays its back button over the left end. */
  h1 { position: sticky; top: 0; margin: 0; padding: 0 56px; background: #fff; font-size: 18px; line-height: 50px; text-align: center; }
  main { padding: 16px 20px 48px; overflow-wrap: anywhere; }
  h2 { margin: 24px 0 4px; font-size: 18px; }
  p, dd { margin: 0; }
  dt { margin-top: 12px; color: #5a6570; font-size: 14px; }
  .state { color: #b46400; font-weight: 600; }`

/** The route stands behind the "#", which no server gets to see, so the page itself finds its content. */
function showPage(pages: typeof sitePages) {
  const [route = '', query] = location.hash.replace(/^#\/?/, '').split('?')
  const page = Object.hasOwn(pages, route) ? pages[route] : undefined
  const { title, content } = page ?? { title: '网页不存在', content: '<p>示例网站没有这个网页。</p>' }
  document.title = document.querySelector('h1')!.textContent = title
  const main = document.querySelector('main')!
  main.innerHTML = content
  for (const element of main.querySelectorAll('dd')) {
    if (element.textContent === '{id}') element.textContent = new URLSearchParams(query).get('id')
  }
}

export const webSitePage = `<!doctype html>
<html lang="zh-CN">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>Lumeda</title>
<style>${style}</style>
<body>
<h1></h1>
<main></main>
<script>(${showPage.toString()})(${JSON.stringify(sitePages).replaceAll('<', '\\u003c')})</script>
</body>
</html>
`

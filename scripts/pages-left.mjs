import { existsSync } from 'node:fs'
import { installPackages, root } from './setup.mjs'

installPackages()
const { register } = await import('tsx/esm/api')
register()
const { pages } = await import('../src/router/pages.ts')

/** Lists the pages that still show the shared notice, by folder. */
let left = 0
for (const [folder, rows] of Object.entries(pages)) {
  const missing = rows.filter(([route, , page = route.split('/').at(-1)]) =>
    !existsSync(`${root}src/view/${folder ? `${folder}/` : ''}${page}.vue`))
  left += missing.length
  if (missing.length) console.log(`${folder || '.'}: ${missing.map(([route]) => route).join(' ')}`)
}
console.log(left ? `${left} routes are left.` : 'No page is left.')

import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { pages } from '../../src/router/pages'

const VIEWS = join(import.meta.dirname, '../../src/view')
/** Those that belong to the start have no way back. */
const ROOTS = ['/', 'login', 'footerNav', 'home', 'index', 'needHandle', 'report', 'personalCenter']

/** Every page that opens from another. */
export const routes = Object.entries(pages).flatMap(([folder, rows]) => rows
  .filter(([route, , page = route.split('/').at(-1)!]) => existsSync(join(VIEWS, folder, `${page}.vue`)))
  .map(([route]) => route))
  .filter((route) => !ROOTS.includes(route))

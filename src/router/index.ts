import { createMemoryHistory, createRouter, type RouteRecordRaw } from 'vue-router'
import { setPagePath } from '@/app/pagePath'
import { NativeUtil } from '@/native'
import { fileOf } from './files'
import { loadView } from './loadView'
import { pages, type PageRow } from './pages'
import PreloadView from './PreloadView.vue'

/** These routes are known by their path alone. */
const nameless = new Set([
  '/',
  'index',
  'login',
  'forget',
  'home',
  'needHandle',
  'report',
  'personalCenter',
  'footerNav',
  'fieldInspection',
  'batchList',
  'batchAdd',
  'batchDetail',
  'checkProblemAdd',
  'checkProblemDetail',
  'problemCommunicate',
  'problemChildCommit',
  'transferProblem',
  'assignProblem',
  'changeRectificationDate',
  'problemPage',
  'companyPage',
  'markerPage',
  'checkItemPage',
  'selectPosition',
  'pictureView',
])

function routeName(route: string): string | undefined {
  if (nameless.has(route) || route.startsWith('console/')) return undefined
  return route === 'shareQRCode' ? 'ShareQRCode' : route
}

function pageRoute(folder: string, row: PageRow): RouteRecordRaw {
  const [route, title] = row
  const file = fileOf(folder, row)
  return {
    path: route === '/' ? '/' : `/${route}`,
    name: routeName(route),
    component: () => loadView(file),
    meta: title === undefined ? {} : { title },
  }
}

export const routes: RouteRecordRaw[] = [
  { path: '/preload', name: 'preload', component: PreloadView },
  ...Object.entries(pages).flatMap(([folder, rows]) => rows.map((row) => pageRoute(folder, row))),
]

/** The history stays in memory: web views share the browser's, which belongs to the back key. */
export const router = createRouter({ history: createMemoryHistory(), routes })

/** From these no way leads back; their web views have no title bar, or wait for their page. */
const roots = new Set([
  '/',
  '/preload',
  '/login',
  '/footerNav',
  '/home',
  '/index',
  '/needHandle',
  '/report',
  '/personalCenter',
])

router.afterEach((to) => {
  setPagePath(to.path)
  document.title = typeof to.meta.title === 'string' ? to.meta.title : ''
  NativeUtil.setNativeTitleText(document.title)
  if (!roots.has(to.path)) NativeUtil.backbuttonVisible(true)
})

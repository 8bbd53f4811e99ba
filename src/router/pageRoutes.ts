import type { Router, RouteRecordRaw } from 'vue-router'
import { type NamedPage, pageOf } from './files'
import { loadView } from './loadView'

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

/**
 * Goes to a page. A web view shows one or two of them, and its router would need longer than all else at its start to learn
 * hundreds.
 */
export function goTo(router: Router, path: string) {
  const route = path.split('?')[0]!
  const page = pageOf(route === '/' ? route : route.slice(1))
  if (page) router.addRoute(pageRoute(page))
  return router.push(path)
}

function pageRoute({ row, file }: NamedPage): RouteRecordRaw {
  const [route, title] = row
  return {
    path: route === '/' ? '/' : `/${route}`,
    name: routeName(route),
    component: () => loadView(file),
    meta: title === undefined ? {} : { title },
  }
}

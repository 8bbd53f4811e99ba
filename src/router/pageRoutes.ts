import type { Router } from 'vue-router'
import { pageOf } from './files'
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
export function goTo(router: Router, address: string) {
  const path = address.split('?')[0]!
  const page = pageOf(path.slice(1) || '/')
  if (page) {
    const [route, title] = page.row
    const meta = title === undefined ? {} : { title }
    router.addRoute({ path, name: routeName(route), component: () => loadView(page.file), meta })
  }
  return router.push(address)
}

import type { Router } from 'vue-router'
import { findPageByRoute } from './files'
import { loadPageComponent } from './loadView'

/** Routes that the router knows by their path alone, without a name. */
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
 * Opens a page in this web view, and registers its route just before. A view shows only a few pages: registering all
 * hundreds of them would be the slowest step of its start.
 */
export function goToPage(router: Router, address: string) {
  const path = address.split('?')[0]!
  const page = findPageByRoute(path.slice(1) || '/')
  if (page) {
    const [route, title] = page.row
    const meta = title === undefined ? {} : { title }
    router.addRoute({ path, name: routeName(route), component: () => loadPageComponent(page.file), meta })
  }
  return router.push(address)
}

/** The application's page in the phone's package. The address of a route adds "#/", the route and its query. */
export const NATIVE_PAGE_ROOT = '_www/application/index.html'

export const pageAddress = (route: string) => `${NATIVE_PAGE_ROOT}#/${route}`

const IDLE = '#/preload'

export const isIdleViewAddress = (address: string) => address.includes(IDLE)

/** The route of a page address, without its query; the whole address where it holds no route. */
export function routePath(address: string): string {
  const [, route] = /#\/(.*)/s.exec(address) ?? []
  return route === undefined ? address : route.split('?')[0]!
}

/** The application page inside the app's package; a page address adds "#/", the route and the query. */
export const NATIVE_PAGE_ROOT = '_www/application/index.html'

export const pageAddress = (route: string) => `${NATIVE_PAGE_ROOT}#/${route}`

const IDLE = '#/preload'

export const isIdleAddress = (address: string) => address.includes(IDLE)

/** What stands between "#/" and the query; the whole address when it names no route. */
export function routePath(address: string): string {
  const [, route] = /#\/(.*)/s.exec(address) ?? []
  return route === undefined ? address : route.split('?')[0]!
}

import { type Json, shell, type WebView } from '@shell'
import { SESSION_KEY } from '@/config/keys'
import { hash } from '@/utils'
import { encodeURLParam, type QueryValue } from '@/utils/addresses'
import { pause } from '@/utils/pause'
import { isIdleViewAddress, NATIVE_PAGE_ROOT, pageAddress, routePath } from './addresses'
import { session } from './stores'

const AFTER_NAVIGATION = 300

/** In ms. After this time a tap no longer waits for the page that it has opened. */
export const PAGE_OPENING_TIMEOUT = 3000

/** Ids of the web views that this page has opened; `closeOpenedHandler` empties the list. */
export const __OPEN_VIEW_LIST__: string[] = []

/** The web views that show pages: no dialogs or other layers, and not the launcher. */
const pageViews = () =>
  shell.views
    .all()
    .filter(({ layer, address }) => !layer && (address.startsWith(NATIVE_PAGE_ROOT) || !address.startsWith('_www/')))

/** Writes the ids and addresses of the open pages and idle views to the session storage. */
export function writeViewDictionary() {
  session(SESSION_KEY.WEBVIEW_DICTIONARY, Object.fromEntries(pageViews().map(({ id, address }) => [id, address])))
}

function freeId(address: string): string {
  let time = Date.now()
  while (shell.views.find(hash(address) + time)) time++
  return hash(address) + time
}

export function createPreload(route = 'preload', isRoute = route === 'preload', extras?: Record<string, Json>) {
  const address = isRoute ? pageAddress(route) : route
  const view = shell.views.create({ id: freeId(address), address, extras })
  view.on('close', writeViewDictionary)
  writeViewDictionary()
  return { view, id: view.id }
}

const idleViews = () => pageViews().filter(({ address }) => isIdleViewAddress(address))

export const hasPreload = () => idleViews().length > 0

export const getPreload = (): WebView => idleViews()[0] ?? createPreload().view

export function ensurePreload() {
  if (!hasPreload()) createPreload()
}

/**
 * Called by a new idle view: closes the older ones. Closes none if a quick tap has already opened a page in the new
 * view.
 */
export function closeOtherIdleViews() {
  const own = shell.views.current()
  if (isIdleViewAddress(own.address)) for (const view of idleViews()) if (view !== own) view.close('none')
  writeViewDictionary()
}

/**
 * Shows the route in the view, which slides in. With `reuse`, the router of an idle view goes to the route. Without
 * `reuse`, the view loads `route` as a full address.
 */
export function showPreload(view: WebView, route?: string, reuse = false) {
  if (route) {
    if (reuse) {
      view.address = pageAddress(route)
      view.opener = shell.views.current()
      view.call('__setNewRouterURL__', route, true)
    } else {
      view.load(route)
      view.show('pop-in')
    }
    __OPEN_VIEW_LIST__.push(view.id)
  }
  writeViewDictionary()
  const layers = shell.views.all().filter((each) => each.layer)
  setTimeout(() => {
    void closeLayers(layers)
    ensurePreload()
  }, AFTER_NAVIGATION)
}

let latest: { target: string; view: WebView; time: number } | undefined

/** True while a page that was opened has not appeared yet: a second tap must not open it twice. */
const isComing = (target: string) =>
  latest?.target === target &&
  shell.views.all().includes(latest.view) &&
  performance.now() - latest.time < PAGE_OPENING_TIMEOUT

/**
 * Opens a page in its own web view, which slides in. Leaves out query values that are null: they would arrive as the
 * text "null".
 */
export function openPage(route: string, query: Record<string, QueryValue> = {}): WebView {
  const given = Object.fromEntries(Object.entries(query).filter(([, value]) => value !== null))
  const target = route + encodeURLParam(given, true)
  if (isComing(target)) return latest!.view
  const view = getPreload()
  showPreload(view, target, true)
  const coming = (latest = { target, view, time: performance.now() })
  // Once the page has appeared, another tap may open it again, even if it is hidden by then.
  view.on('show', () => {
    if (latest === coming) latest = undefined
  })
  return view
}

/** Closes the dialogs and waiting layers that were open before a navigation. */
async function closeLayers(layers: WebView[]) {
  const open = layers.filter((layer) => !layer.closed)
  if (!open.length) return
  for (const layer of open) layer.call('__shellEventHandler', 'DICTIONARY_REMOVE', 0)
  await pause(10)
  await closeOpenedHandler()
  for (const layer of open) layer.close()
}

export async function closeOpenedHandler(): Promise<true> {
  for (const id of __OPEN_VIEW_LIST__.splice(0)) {
    const view = shell.views.find(id)
    view?.call('__shellEventHandler', 'PARENT_VIEW_CLOSED')
    view?.call('__close_view_handler__')
  }
  await pause(30)
  return true
}

/** The web view that shows the route. If several do: the nearest in the chain of openers, else the oldest. */
export function findWebviewByRoutePath(path: string): WebView | null {
  const shown = pageViews().filter(({ address }) => routePath(address) === path)
  const openers = new Set<WebView>()
  for (let view = shell.views.current().opener; view && !openers.has(view); view = view.opener) openers.add(view)
  return [...openers].find((view) => shown.includes(view)) ?? shown[0] ?? null
}

/** Raises an event in the web view that shows the route. Does nothing when no view shows it. */
export function triggerIn(path: string, event: string | number, data?: Json) {
  findWebviewByRoutePath(path)?.call('EventUtil.trigger', event, data)
}

export function removePageIncludeValueHandle(text: string) {
  if (!text) return
  for (const view of pageViews()) if (view.address.includes(text)) view.close('none')
}

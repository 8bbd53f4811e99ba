import { type Json, shell, type WebView } from '@shell'
import { SESSION_KEY } from '@/config/keys'
import { hash } from '@/utils'
import { encodeURLParam, type QueryValue } from '@/utils/addresses'
import { pause } from '@/utils/pause'
import { isIdleAddress, NATIVE_PAGE_ROOT, pageAddress, routePath } from './addresses'
import { session } from './stores'

const AFTER_NAVIGATION = 300

/** A page that hasn't come by then, in ms, is no longer waited for. */
export const PAGE_PATIENCE = 3000

/** The views to which this page has handed a route since the list was last emptied. */
export const __OPEN_VIEW_LIST__: string[] = []

/** Of the package's own pages only the application's counts: the launcher stands for a moment. */
const pageViews = () =>
  shell.views
    .all()
    .filter(({ layer, address }) => !layer && (address.startsWith(NATIVE_PAGE_ROOT) || !address.startsWith('_www/')))

/** The phone knows its web views; whoever reads the dictionary in the shared storage finds the same there. */
export function writeDictionary() {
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
  view.on('close', writeDictionary)
  writeDictionary()
  return { view, id: view.id }
}

const idleViews = () => pageViews().filter(({ address }) => isIdleAddress(address))

export const hasPreload = () => idleViews().length > 0

export const getPreload = (): WebView => idleViews()[0] ?? createPreload().view

export function ensurePreload() {
  if (!hasPreload()) createPreload()
}

/** The newest idle view stays alone. One that a hasty tap has taken while it loaded is a page, and closes none. */
export function closeOtherIdleViews() {
  const own = shell.views.current()
  if (isIdleAddress(own.address)) for (const view of idleViews()) if (view !== own) view.close('none')
  writeDictionary()
}

/** Hands the route to the view, which slides in; without `reuse` the route is a full address that the view loads. */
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
  writeDictionary()
  const layers = shell.views.all().filter((each) => each.layer)
  setTimeout(() => {
    void closeLayers(layers)
    ensurePreload()
  }, AFTER_NAVIGATION)
}

let latest: { target: string; view: WebView; time: number } | undefined

/** Whoever taps again because nothing has come yet means the page that is on its way. */
const isComing = (target: string) =>
  latest?.target === target &&
  shell.views.all().includes(latest.view) &&
  performance.now() - latest.time < PAGE_PATIENCE

/** Opens a page in a web view of its own, which slides in. What has no value isn't passed: it would arrive as "null". */
export function openPage(route: string, query: Record<string, QueryValue> = {}): WebView {
  const given = Object.fromEntries(Object.entries(query).filter(([, value]) => value !== null))
  const target = route + encodeURLParam(given, true)
  if (isComing(target)) return latest!.view
  const view = getPreload()
  showPreload(view, target, true)
  const coming = (latest = { target, view, time: performance.now() })
  // From then on it may be hidden again, and another tap means a way back to it.
  view.on('show', () => {
    if (latest === coming) latest = undefined
  })
  return view
}

/** Dialogs and waiting layers don't outlive a navigation. */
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

/** Where several views show the route: the nearest up the chain of openers, else the oldest. */
export function findWebviewByRoutePath(path: string): WebView | null {
  const shown = pageViews().filter(({ address }) => routePath(address) === path)
  const openers = new Set<WebView>()
  for (let view = shell.views.current().opener; view && !openers.has(view); view = view.opener) openers.add(view)
  return [...openers].find((view) => shown.includes(view)) ?? shown[0] ?? null
}

/** Raises an event in the web view that shows the route; nothing happens when none does. */
export function triggerIn(path: string, event: string | number, data?: Json) {
  findWebviewByRoutePath(path)?.call('EventUtil.trigger', event, data)
}

export function removePageIncludeValueHandle(text: string) {
  if (!text) return
  for (const view of pageViews()) if (view.address.includes(text)) view.close('none')
}

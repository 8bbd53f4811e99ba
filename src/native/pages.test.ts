/*
 * Drives the functions that open, find and close web views, with `memoryPhone` in place of the
 * phone. The tests create views, choose which one is current, and then read the recorded calls,
 * the `closed` flags and the stored dictionary. Fake time moves the delays between a navigation
 * and its clean-up.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { memoryPhone } from '../../tests/support/memoryPhone'
import { pageAddress } from './addresses'
import {
  closeOtherIdleViews,
  createPreload,
  findWebviewByRoutePath,
  getPreload,
  openPage,
  removePageIncludeValueHandle,
} from './pages'

const open = (id: string, route: string) => memoryPhone.create({ id, address: pageAddress(route) })
const dictionary = () => JSON.parse(memoryPhone.session.get('SESSION_0')!) as Record<string, string>

beforeEach(() => {
  memoryPhone.reset()
  // `openPage` measures its 3 s with `performance.now()`, so the fake clock must move that as well
  // as the timers.
  vi.useFakeTimers()
})
// This also drops timers still waiting, so the delayed work of a navigation does not run in the
// next test.
afterEach(() => vi.useRealTimers())

test('openPage shows a page in the idle view, and a new idle view is created', async () => {
  const idle = getPreload()
  const view = openPage('batchAdd', { name: '3# "楼"\\', date: null, path: 'batchList' })
  expect(view).toBe(idle)
  expect(memoryPhone.views.find(({ id }) => id === idle.id)!.calls).toEqual([
    ['__setNewRouterURL__', 'batchAdd?name=3%23%20%22%E6%A5%BC%22%5C&path=batchList', true],
  ])
  expect(dictionary()[idle.id]).toBe(pageAddress('batchAdd?name=3%23%20%22%E6%A5%BC%22%5C&path=batchList'))
  // The idle view has become the page, so the timer of `showPreload` finds none and creates one.
  await vi.advanceTimersByTimeAsync(300)
  expect(Object.values(dictionary())).toContain(pageAddress('preload'))
})

test('a second tap opens no second page, unless the first one has not appeared after 3 s', () => {
  const page = openPage('batchAdd', { id: 1 })
  expect(openPage('batchAdd', { id: 1 })).toBe(page)
  expect(openPage('batchAdd', { id: 2 })).not.toBe(page)
  // Only the latest target is remembered: id 2 has replaced id 1, so this opens a new page.
  const late = openPage('batchAdd', { id: 1 })
  // Exactly 3000 ms is already too late, as the elapsed time must be below the limit.
  vi.advanceTimersByTime(3000)
  const next = openPage('batchAdd', { id: 1 })
  expect(next).not.toBe(late)
  next.show()
  next.hide()
  expect(
    openPage('batchAdd', { id: 1 }),
    'a page that has appeared is opened again, even if it was hidden since',
  ).not.toBe(next)
})

test('a new idle view closes the other idle views, unless it already shows a page', () => {
  const [idle, form] = [open('idle', 'preload'), open('form', 'checkProblemAdd')]
  // The current view stands for one that was idle until a quick tap gave it a route.
  memoryPhone.current = open('new', 'checkProblemAdd')
  closeOtherIdleViews()
  expect([idle.closed, form.closed]).toEqual([false, false])
  memoryPhone.current = open('newest', 'preload')
  closeOtherIdleViews()
  expect([idle.closed, form.closed]).toEqual([true, false])
  expect(Object.keys(dictionary())).toEqual(['test', 'form', 'new', 'newest'])
})

test('a view of an outside page is found by its address; the launcher is not listed', () => {
  memoryPhone.create({ id: 'launcher', address: '_www/index.html' })
  const { view, id } = createPreload('https://server.test/help.html')
  expect(dictionary()).toEqual({ test: pageAddress('test'), [id]: 'https://server.test/help.html' })
  // The address has no "#/", so `routePath` returns it whole for the comparison.
  expect(findWebviewByRoutePath('https://server.test/help.html')).toBe(view)
})

test('a navigation closes the layers that were open before it, but no later layer and no page', async () => {
  const dialog = memoryPhone.create({ id: 'dialog', address: '_www/UILiber/dialog.html', layer: true })
  openPage('batchAdd')
  const later = memoryPhone.create({ id: 'waiting', address: '_www/UILiber/waiting.html', layer: true })
  const page = open('page', 'batchList')
  // The layers are handled after 300 ms, with pauses of 10 and 30 ms before they close: 340 in
  // all.
  await vi.advanceTimersByTimeAsync(400)
  expect(dialog.calls[0]).toEqual(['__shellEventHandler', 'DICTIONARY_REMOVE', 0])
  expect([dialog.closed, later.closed, page.closed]).toEqual([true, false, false])
})

test('a route that several views show is found in the nearest opener, else in the oldest view', () => {
  const oldest = open('first', 'fieldInspection?tab=1')
  const nearest = open('second', 'fieldInspection?tab=2')
  expect(findWebviewByRoutePath('fieldInspection')).toBe(oldest)
  const detail = open('detail', 'checkProblemDetail')
  detail.opener = nearest
  // The chain runs from the current view to `detail`, then to `nearest`. `oldest` is not in it, so
  // its age does not count.
  memoryPhone.current.opener = detail
  expect(findWebviewByRoutePath('fieldInspection')).toBe(nearest)
  expect(findWebviewByRoutePath('fieldInspect')).toBeNull()
})

test('removePageIncludeValueHandle closes all pages whose address holds the text; an empty text closes none', () => {
  const views = ['reportMeasuredGroup', 'reportMeasuredArea?id=1', 'index'].map((route) => open(route, route))
  // An empty text is part of any address, so without the early return this would close `index`
  // too.
  removePageIncludeValueHandle('')
  removePageIncludeValueHandle('Measured')
  expect(views.map(({ closed }) => closed)).toEqual([true, true, false])
})

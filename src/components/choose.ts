import { shell, type WebView } from '@shell'
import { EventUtil, useEvent } from '@/app/events'
import { NativeUtil } from '@/native'
import { isIdleViewAddress, routePath } from '@/native/addresses'
import type { QueryValue } from '@/utils/addresses'

export type PageQuery = Record<string, QueryValue>

let questions = 0
let opened: WebView | null = null

/**
 * Whether a chooser is open. Callers ignore taps meanwhile: until the chooser covers the page, the user may hit another
 * cell by mistake.
 */
export const isChooserOpen = () => Boolean(opened && !opened.closed)

/** Finds the chooser that the closed one has opened, if any: the user then makes his choice there. */
function successor(earlierViews: Set<WebView>): WebView | undefined {
  const own = shell.views.current()
  return shell.views
    .all()
    .find((view) => view.opener === own && !earlierViews.has(view) && !view.layer && !isIdleViewAddress(view.address))
}

function watchClosing(view: WebView, earlierViews: Set<WebView>, cancel: () => void) {
  opened = view
  view.on('close', () => {
    // Waits, since a choice that the page has sent on closing may not have arrived yet.
    setTimeout(() => {
      const next = successor(earlierViews)
      if (next) watchClosing(next, earlierViews.add(next), cancel)
      else cancel()
    })
  })
}

/**
 * The query that tells the opened page where to send its result. Some pages read `parent` and `call`, others `path` and
 * `callEvent`.
 */
const wayBack = (event: string | number) => {
  const path = routePath(shell.views.current().address)
  return { parent: path, call: event, path, callEvent: event }
}

/**
 * Like `choose`, but also works while another chooser is open: for choices that can't be repeated, such as one about a
 * photo just taken.
 */
export function chooseDespiteOpenChooser<T>(
  route: string,
  query: PageQuery = {},
  event = `choose_${++questions}`,
): Promise<T | null> {
  return new Promise((resolve) => {
    const settle = (answer: T | null) => {
      EventUtil.off(event, listener)
      opened = null
      if (answer !== null) shell.views.current().hasInput = true
      resolve(answer)
    }
    const listener = (_event: unknown, answer: T) => settle(answer)
    EventUtil.on(event, listener)
    const earlierViews = new Set(shell.views.all())
    const view = NativeUtil.openPage(route, { ...wayBack(event), ...query })
    watchClosing(view, earlierViews.add(view), () => settle(null))
  })
}

/**
 * Opens a chooser page and returns the user's choice. Returns null if he leaves it without one, or if another chooser
 * is open. `event` is needed only for choosers that always send their choice by the same event.
 */
export const choose = <T>(route: string, query?: PageQuery, event?: string): Promise<T | null> =>
  isChooserOpen() ? Promise.resolve(null) : chooseDespiteOpenChooser(route, query, event)

/**
 * Calls `changed` at each `event`. Returns a function that opens a page which reports its changes by that event: `const
 * open = usePageOpenerWithChangeListener(EVENT, changed)`, then `open('checkProblemDetail', { id })`.
 */
export function usePageOpenerWithChangeListener<News>(event: string | number, changed: (news: News) => void) {
  const listener = (_event: unknown, news: News) => changed(news)
  useEvent(event, listener)
  return (route: string, query: PageQuery = {}) => NativeUtil.openPage(route, { ...query, ...wayBack(event) })
}

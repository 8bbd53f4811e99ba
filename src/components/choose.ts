import { shell, type WebView } from '@shell'
import { EventUtil, useEvent } from '@/app/events'
import { NativeUtil } from '@/native'
import { isIdleAddress, routePath } from '@/native/addresses'
import type { QueryValue } from '@/utils/addresses'

export type Query = Record<string, QueryValue>

let questions = 0
let opened: WebView | null = null

/** A finger may hit the next cell before the chooser covers the page. That tap means nothing: the first one counts. */
export const isChoosing = () => Boolean(opened && !opened.closed)

/** The chooser that has closed may have led on to the next one, which then answers in its place. */
function successor(known: Set<WebView>): WebView | undefined {
  const own = shell.views.current()
  return shell.views
    .all()
    .find((view) => view.opener === own && !known.has(view) && !view.layer && !isIdleAddress(view.address))
}

function watchClosing(view: WebView, known: Set<WebView>, cancel: () => void) {
  opened = view
  view.on('close', () => {
    // An answer that the page gave on leaving is still on its way.
    setTimeout(() => {
      const next = successor(known)
      if (next) watchClosing(next, known.add(next), cancel)
      else cancel()
    })
  })
}

/** How the opened page finds back, in both of the forms that pages know. The opener's own word goes before it. */
const wayBack = (event: string | number) => {
  const path = routePath(shell.views.current().address)
  return { parent: path, call: event, path, callEvent: event }
}

/** As `choose`, also while another chooser is open: for what can't be asked again, such as a photo just taken. */
export function ask<T>(route: string, query: Query = {}, event = `choose_${++questions}`): Promise<T | null> {
  return new Promise((resolve) => {
    const settle = (answer: T | null) => {
      EventUtil.off(event, listener)
      opened = null
      if (answer !== null) shell.views.current().hasInput = true
      resolve(answer)
    }
    const listener = (_event: unknown, answer: T) => settle(answer)
    EventUtil.on(event, listener)
    const known = new Set(shell.views.all())
    const view = NativeUtil.openPage(route, { ...wayBack(event), ...query })
    watchClosing(view, known.add(view), () => settle(null))
  })
}

/**
 * Opens a page that lets the user choose, and answers what was chosen; null when the page was left without an answer.
 * The answer comes by the event named `event`, where others count on its name.
 */
export const choose = <T>(route: string, query?: Query, event?: string): Promise<T | null> =>
  isChoosing() ? Promise.resolve(null) : ask(route, query, event)

/**
 * For pages that tell this one what has changed, whenever something has: `const open = useNews(EVENT, changed)`, then
 * `open('checkProblemDetail', { id })`.
 */
export function useNews<News>(event: string | number, changed: (news: News) => void) {
  const listener = (_event: unknown, news: News) => changed(news)
  useEvent(event, listener)
  return (route: string, query: Query = {}) => NativeUtil.openPage(route, { ...query, ...wayBack(event) })
}

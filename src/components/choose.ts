import { shell, type WebView } from '@shell'
import { EventUtil } from '@/app/events'
import { NativeUtil } from '@/native'
import { isIdleAddress, routePath } from '@/native/addresses'
import type { QueryValue } from '@/utils/addresses'

export type Query = Record<string, QueryValue>

let questions = 0

/** The chooser that has closed may have led on to the next one, which then answers in its place. */
function successor(known: Set<WebView>): WebView | undefined {
  const own = shell.views.current()
  return shell.views.all().find((view) =>
    view.opener === own && !known.has(view) && !view.layer && !isIdleAddress(view.address))
}

function watchClosing(view: WebView, known: Set<WebView>, cancel: () => void) {
  view.on('close', () => {
    // An answer that the page gave on leaving is still on its way.
    setTimeout(() => {
      const next = successor(known)
      if (next) watchClosing(next, known.add(next), cancel)
      else cancel()
    })
  })
}

/**
 * Opens a page that lets the user choose, and answers what was chosen; null when the page was left without an answer.
 * The page learns how to answer from its query, in both of the forms that choosers know.
 */
export function choose<T>(route: string, query: Query = {}): Promise<T | null> {
  const own = shell.views.current()
  const event = `choose_${++questions}`
  const path = routePath(own.address)
  return new Promise((resolve) => {
    const settle = (answer: T | null) => {
      EventUtil.off(event, listener)
      resolve(answer)
    }
    const listener = (_event: unknown, answer: T) => settle(answer)
    EventUtil.on(event, listener)
    const known = new Set(shell.views.all())
    const view = NativeUtil.openPage(route, { ...query, parent: path, call: event, path, callEvent: event })
    watchClosing(view, known.add(view), () => settle(null))
  })
}

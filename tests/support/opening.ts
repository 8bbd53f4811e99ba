import type { Page } from 'playwright-core'
import type { PhoneWindow } from './phoneWindow'

type WatchedWindow = PhoneWindow & { heldUp?: number[] }

/** Runs `act` and returns the longest time for which the phone's pages were blocked meanwhile, in ms. */
export async function measureLongestBlocking(page: Page, act: () => Promise<unknown>): Promise<number> {
  await page.evaluate(() => {
    const host = window as WatchedWindow
    const isWatched = Boolean(host.heldUp)
    host.heldUp = [0]
    if (isWatched) return
    new PerformanceObserver((list) => host.heldUp!.push(...list.getEntries().map(({ duration }) => duration))).observe({
      type: 'longtask',
    })
  })
  await act()
  return page.evaluate(() => Math.max(...(window as WatchedWindow).heldUp!))
}

export interface PageOpening {
  route: string
  query?: Record<string, string>
  /** End of the address from which the page loads its rows; absent if the phone stores them. */
  action?: string
  /** CSS selector of the content that the user waits for; the rows of a list when absent. */
  selector?: string
}

/**
 * Opens a page and returns the ms until its first row shows, counted from the server's response, or else from the tap.
 */
export const measureTimeToFirstRow = (page: Page, opening: PageOpening) =>
  page.evaluate(async ({ route, query, action, selector = '.row-button' }) => {
    const { stack } = (window as PhoneWindow).phone
    const from = stack.front()!
    const tapped = performance.now()
    from.frame.contentWindow!.NativeUtil.openPage(route, query)
    while (stack.front() === from || !stack.front()!.frame.contentDocument!.querySelector(selector)) {
      if (performance.now() - tapped > 60_000) throw new Error(`${route} shows nothing`)
      await new Promise((resolve) => setTimeout(resolve, 5))
    }
    await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
    const shown = performance.now()
    const clock = stack.front()!.frame.contentWindow!.performance
    const answers = clock.getEntriesByType('resource') as PerformanceResourceTiming[]
    const answer = answers.findLast(({ name }) => action && name.endsWith(action))
    return shown - (answer ? clock.timeOrigin - performance.timeOrigin + answer.responseEnd : tapped)
  }, opening)

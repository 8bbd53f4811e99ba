import type { WebView } from '@shell'
import { showAndLogFailure } from '@/app/errorLog'
import { PAGE_OPENING_TIMEOUT } from '@/native/pages'
import { createTapGuard } from '@/native/waiting'
import { pause } from '@/utils/pause'

const shown = (page: WebView) =>
  Promise.race([
    pause(PAGE_OPENING_TIMEOUT),
    new Promise<void>((resolve) => {
      if (page.visible) resolve()
      else page.on('show', resolve)
    }),
  ])

/**
 * Returns a handler for taps on rows. `open` opens a page and returns it. Further taps are ignored while that page
 * opens: they could replace the data that it reads from the storage.
 */
export function useRowTap<Row>(open: (row: Row) => WebView | Promise<WebView | undefined | void>, logLabel?: number) {
  const once = createTapGuard()
  return (row: Row) =>
    once(async () => {
      try {
        const page = await open(row)
        if (page) await shown(page)
      } catch (error) {
        showAndLogFailure(error, logLabel)
      }
    })
}

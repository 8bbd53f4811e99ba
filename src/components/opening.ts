import type { WebView } from '@shell'
import { noteFailedTap } from '@/app/errorLog'
import { PAGE_PATIENCE } from '@/native/pages'
import { forOneTap } from '@/native/waiting'
import { pause } from '@/utils/pause'

const shown = (page: WebView) =>
  Promise.race([
    pause(PAGE_PATIENCE),
    new Promise<void>((resolve) => {
      if (page.visible) resolve()
      else page.on('show', resolve)
    }),
  ])

/**
 * What a tap on a row leads to: `open` answers the page. Until that covers the rows, another tap does nothing; the page
 * would find what was left for the other row.
 */
export function useOpening<Row>(open: (row: Row) => WebView | Promise<WebView | undefined | void>, line?: number) {
  const once = forOneTap()
  return (row: Row) =>
    once(async () => {
      try {
        const page = await open(row)
        if (page) await shown(page)
      } catch (error) {
        noteFailedTap(error, line)
      }
    })
}

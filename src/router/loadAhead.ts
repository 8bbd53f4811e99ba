import { shell } from '@shell'
import { NativeUtil } from '@/native'
import { isIdleAddress } from '@/native/addresses'
import { pause } from '@/utils/pause'
import { fileOfRoute, files } from './files'

const SETTLED = 600
const BETWEEN = 50

/**
 * Whoever has opened a page will often open it again: while the idle view waits, it loads those that have followed the
 * pages in sight, one at a time, so that the pages stay free in between.
 */
export async function loadAhead() {
  const own = shell.views.current()
  await pause(SETTLED)
  for (const route of NativeUtil.likelyPages()) {
    if (own.closed || !isIdleAddress(own.address)) return
    try {
      await files[fileOfRoute(route)]?.()
    } catch {
      // A browser doesn't ask again for a script that has failed: the next page gets a new view.
      if (isIdleAddress(own.address)) own.close('none')
      return
    }
    await pause(BETWEEN)
  }
}

import { shell } from '@shell'
import { isIdleAddress } from '@/native/addresses'

/**
 * A build has all that pages are made of in one file and the pages themselves in another: whoever loads a part of it has
 * the others.
 */
export async function loadAhead() {
  try {
    await import('@/components/detail')
    await import('@/view/pictureView.vue')
  } catch {
    // A browser doesn't ask again for a script that has failed: the next page gets a new view.
    const own = shell.views.current()
    if (isIdleAddress(own.address)) own.close('none')
  }
}

import { shell } from '@shell'
import { isIdleViewAddress } from '@/native/addresses'

/**
 * Loads the code of all pages. A build holds all components in one file and all pages in another: one import loads
 * each.
 */
export async function preloadPageCode() {
  try {
    await import('@/components/detail')
    await import('@/view/pictureView.vue')
  } catch {
    // Closes the idle view, so that the next page gets a new one: a browser doesn't request a failed script again.
    const own = shell.views.current()
    if (isIdleViewAddress(own.address)) own.close('none')
  }
}

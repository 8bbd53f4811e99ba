import type { Component } from 'vue'
import { shell } from '@shell'
import { isIdleAddress } from '@/native/addresses'

/**
 * A build has all that pages are made of in one file and the pages themselves in another: whoever loads a part of it has
 * the others. Answers what an idle view does with them.
 */
export async function loadAhead(): Promise<Component | undefined> {
  try {
    const { default: rehearsal } = await import('./Rehearsal.vue')
    await import('@/view/pictureView.vue')
    return rehearsal
  } catch {
    // A browser doesn't ask again for a script that has failed: the next page gets a new view.
    const own = shell.views.current()
    if (isIdleAddress(own.address)) own.close('none')
    return undefined
  }
}

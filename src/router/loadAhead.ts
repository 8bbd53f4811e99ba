import type { Component } from 'vue'
import { shell } from '@shell'
import { isIdleAddress } from '@/native/addresses'

/**
 * A build has the code of all pages in one file, and whoever loads a part of it has the others. Answers what an idle view
 * does with them.
 */
export async function loadAhead(): Promise<Component | undefined> {
  try {
    return (await import('./Rehearsal.vue')).default
  } catch {
    // A browser doesn't ask again for a script that has failed: the next page gets a new view.
    const own = shell.views.current()
    if (isIdleAddress(own.address)) own.close('none')
    return undefined
  }
}

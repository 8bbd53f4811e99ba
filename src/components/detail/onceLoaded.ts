import type { Loader } from '@/components/list/loader'
import type { Action } from './ActionBar.vue'

/** What could not be loaded anew may have moved on: it is loaded before anybody fills in a form for a step that is past. */
export const onceLoaded = (detail: Loader<unknown>, actions: readonly Action[]): Action[] =>
  actions.map((action) => ({ ...action, run: () => (detail.failure ? detail.retry() : action.run()) }))

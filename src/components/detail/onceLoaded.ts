import type { Loader } from '@/components/list/loader'
import type { RecordAction } from './ActionBar.vue'

/**
 * After a failed reload an action only loads the record again: another user may have taken the next step, and the user
 * would fill in its form for nothing.
 */
export const blockActionsAfterFailedReload = (
  detail: Loader<unknown>,
  actions: readonly RecordAction[],
): RecordAction[] =>
  actions.map((action) => ({ ...action, run: () => (detail.failure ? detail.retry() : action.run()) }))

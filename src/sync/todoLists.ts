import { EventUtil } from '@/app/events'
import type { List } from '@/components/list'
import { triggerIn } from '@/native/pages'

export const SYNCHRONISED = '_synchronised_'

/** Those that are read from the phone. */
const LISTS = ['checkProblem', 'acceptanceList', 'designCheckingIndex']

export const tellTodoLists = () => { for (const list of LISTS) triggerIn(list, SYNCHRONISED) }

/** Whoever opened the list before its rows had come sees them; rows that are in sight don't move under a finger. */
export function fillOnceSynchronised(list: Pick<List<object>, 'rows' | 'refresh'>) {
  EventUtil.on(SYNCHRONISED, () => { if (!list.rows.length) list.refresh() })
}

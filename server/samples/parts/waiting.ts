import { accounts, projects, sampleId } from '../../company/records'
import type { Store } from '../../store/store'
import { handOn, type Step } from '../../work/tasks'
import { HOUR } from './sites'

interface Waiting extends Pick<Step, 'module' | 'code' | 'title' | 'text'> {
  /** The mobile numbers of those whose turn it is. */
  next: string[]
  /** For how long it has waited. */
  hours: number
}

/** Stands for a record of an area that keeps none of its own yet. */
export function addWaiting(store: Store, { next: mobiles, hours, ...step }: Waiting): void {
  const [place] = store.table(projects).all()
  if (!place) return
  const next = mobiles.flatMap(Mobile => store.table(accounts).where({ Mobile }).map(({ ID }) => ID))
  handOn(store, { ...step, place, next, record: sampleId(`work ${step.text}`), time: Date.now() - hours * HOUR })
}

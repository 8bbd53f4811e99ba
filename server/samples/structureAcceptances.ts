import type { Store } from '../store/store'
import { addNeighbours, addStructures } from './parts/structure'

/** Adds the acceptances that follow the growth of buildings. */
export function fill(store: Store): void {
  addStructures(store)
  addNeighbours(store)
}

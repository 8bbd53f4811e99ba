import type { Store } from '../store/store'
import { addNeighbours, addStructures } from './parts/structure'

/** What was accepted while the buildings grew. */
export function fill(store: Store): void {
  addStructures(store)
  addNeighbours(store)
}

import type { Store } from '../store/store'
import { addStructures } from './parts/structure'

/** What was accepted while the buildings grew. */
export const fill = (store: Store) => addStructures(store)

export { default as RegionBatches } from './RegionBatches.vue'

/** An inspection of any kind, as a row of the list. */
export interface ListedBatch {
  id: string
  name: string
  project: string
  date?: string | null
  /** The text of the row's tag; empty for no tag. */
  type: string
}

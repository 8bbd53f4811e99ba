export { default as RegionBatches } from './RegionBatches.vue'

/** A row of `RegionBatches`, for an inspection of any kind. */
export interface ListedInspectionBatch {
  id: string
  name: string
  project: string
  date?: string | null
  /** The text of the row's tag; empty for no tag. */
  type: string
}

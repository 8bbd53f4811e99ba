import type { MeasureDetail, MeasureImage, MeasureModel, MeasurePointsDetail } from './records'

/** The phone's tables for measurements. `DBUtils.sql.select` returns no rows for a table that was never written. */
export const MEASURE_TABLES = {
  /** Drafts and queued records: `LocalMeasure`, key `saveLocalTime`. */
  LOCAL: 't_local_quantity',
  /** Points of drafts and of queued records: `LocalPointsDetail`, key `saveLocalTime`. */
  LOCAL_POINTS: 't_local_points_detail',
  /** Copies of the server's records: `StoredModel`, `StoredDetail` and `StoredPoints`. */
  MODELS: 't_measureList_measureModel',
  DETAILS: 't_measureList_MeasureDetailList',
  POINTS: 't_measureList_pointsDetail',
  /** Copies of the server's lists: `MeasureItem`, `MeasureChildItem` and `PlannedPoints`. */
  ITEMS: 't_measureItem',
  CHILD_ITEMS: 't_measureItem_childItem',
  PLANNED_POINTS: 't_measure_point',
} as const

export type StoredModel = MeasureModel & { MeasureID: string; picUrl: MeasureImage[] | null }
export type StoredDetail = MeasureDetail & { MeasureID: string; MeasureDetailID: string }
export type StoredPoints = MeasurePointsDetail & {
  /** The `measuredSubjectOf` the record. Only in points that the phone has sent to a server that never returns them. */
  subject?: string
}

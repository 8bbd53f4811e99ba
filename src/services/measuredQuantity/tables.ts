import type { MeasureDetail, MeasureImage, MeasureModel, MeasurePointsDetail } from './records'

/** The phone's tables for measurements. `DBUtils.sql.select` returns no rows for a table that was never written. */
export const MEASURE_TABLES = {
  /** Drafts and queued records: `LocalMeasure`, key `saveLocalTime`. */
  LOCAL: 't_local_quantity',
  /** Points of drafts and of queued records: `LocalPointsDetail`, key `saveLocalTime`. */
  LOCAL_POINTS: 't_local_points_detail',
  /** Copies of the server's records: `StoredModel`, `StoredDetail` and `MeasurePointsDetail`. */
  MODELS: 't_measureList_measureModel',
  DETAILS: 't_measureList_MeasureDetailList',
  POINTS: 't_measureList_pointsDetail',
  /** Takes the place of `POINTS` if the server has no action that returns points: `SentPoints`, key `subject`. */
  SENT_POINTS: 't_measureList_sentPoints',
  /** Copies of the server's lists: `MeasureItem`, `MeasureChildItem` and `PlannedPoints`. */
  ITEMS: 't_measureItem',
  CHILD_ITEMS: 't_measureItem_childItem',
  PLANNED_POINTS: 't_measure_point',
} as const

export type StoredModel = MeasureModel & { MeasureID: string; picUrl: MeasureImage[] | null }
export type StoredDetail = MeasureDetail & { MeasureID: string; MeasureDetailID: string }
/** All points of a record, as the phone has sent them last. */
export interface SentPoints {
  /** What was measured (see `measuredSubjectOf`). Not the record's id: a server may not have returned it yet. */
  subject: string
  points: MeasurePointsDetail[]
}

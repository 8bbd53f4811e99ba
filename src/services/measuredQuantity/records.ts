import type { GridPhoto } from '@/native/photos/gridPhotos'

/** 1: the contractor. 2: the supervisor. 3: the owner. */
export type MeasuringParty = 1 | 2 | 3

export interface MeasureItem {
  MeasureItemID: string
  MeasureItemName: string
  /** 1: an item. 2: a sub-item. */
  Level: 1 | 2
  ParentID: string
  /** 1: by floor. 2: by room. */
  MeasureMode: 1 | 2
  /** How to measure the sub-item, and its tolerance. */
  Guidelines: string
  /** On a plan, 2 means that a point needs a value for only one child item. Otherwise it needs values for all. */
  MeasurementMethod?: number | null
  CreateTime: string
  IsDeleted?: boolean
}

/** One of the values to measure at a point of the plan. A value equal to a limit is within tolerance. */
export interface MeasureChildItem {
  MeasureChildItemID: string
  MeasureChildItemName: string
  /** Id of the sub-item to which this child item belongs. */
  MeasureItemID: string
  MeasureItemName: string
  LowerLimit: number
  UpperLimit: number
  ComparisonMethod: number
  CreateTime?: string
}

/** Where a sub-item should be measured on a plan. */
export interface PlannedPoints {
  ID: string
  ProID: string
  ProjectPicID: string
  /** Id of the sub-item. */
  CheckItemID: string
  /** JSON text: [{ x, y }], in percent of the plan's width and height. */
  PointsJson: string
}

export interface MeasureModel {
  /** Assigned by the server: empty in a new record. */
  MeasureID?: string | null
  ProID: string
  ProName: string
  BuildingID: string
  BuildingName: string
  BuildingUnitID: string
  BuildingUnitName?: string | null
  FloorID: string
  FloorName: string
  /** `NO_ID` for a whole floor. */
  RoomID: string
  RoomName: string | null
  MeasureItemID: string
  MeasureItemName: string
  CheckObj: MeasuringParty
  PassRate: number | '' | null
  Description?: string | null
  CreaterID?: string
  UpdateName?: string
  UpdateTime?: string
  CreateTime?: string
  IsDeleted?: boolean
}

/** The counts and pass rate of one sub-item. */
export interface MeasureDetail {
  MeasureDetailID?: string
  MeasureID?: string
  MeasureItemID: string
  MeasureItemName: string
  /** Number of measured points. On a plan, where a point can have several values: number of values. */
  Total: number
  /** How many of `Total` are out of tolerance. */
  Burst: number
  /** From 0 to 1. */
  PassRate: number | null
  IsDeleted?: boolean
}

export interface MeasureImage {
  FileUrl: string
  FileType?: string
  BusinessFileName?: string
}

/** The values of one child item at the points of a plan. */
export interface MeasurePointsDetail {
  ID: string | null
  MeasureID: string | null
  MeasureItemID: string
  MeasureItemName: string
  MeasureChildItemID: string
  MeasureChildItemName: string
  /** JSON text: [{ num, MeasureChildItemID, left, top, Status }] */
  PointsJson: string
  Total: number
  Burst: number
  Average: number | null
  ProjectID: string
  BuildingID: string
  BuildingUnitID: string
  FloorID: string
  FloorName: string
  RoomID: string
  RoomName: string | null
  IsDeleted?: boolean
}

/** Unsent points of a draft, or of a waiting record with the key `mainID`. */
export interface LocalPointsDetail extends MeasurePointsDetail {
  missionStatus: number
  mainID?: string | number
  saveLocalTime: string | number
  /** JSON text: a list of `SeenPointValue`. Not sent to the server. */
  seen?: string | null
  /**
   * A copy of the child item, in case a download deletes it before the points are sent. The copy itself is not sent.
   */
  childItem?: MeasureChildItem | null
}

/** One party's measurement of one item on one floor or in one room. */
export interface MeasureRecord<Image = MeasureImage> {
  MeasureModel: MeasureModel
  MeasureDetailList: MeasureDetail[]
  ImgFileList: Image[] | null
  /** The points, if the item was measured on a plan. */
  MeasurePointsDetailList?: MeasurePointsDetail[] | null
}

/** A photo on the phone, or one on the server, which has a `FileUrl`. */
export type MeasurePhoto = GridPhoto & Partial<MeasureImage>

/** A draft (`missionStatus` 0), or a record that waits for the next synchronisation (200). */
export interface LocalMeasure extends MeasureRecord<MeasurePhoto> {
  missionStatus: number
  saveLocalTime: string | number
  /** Photos that are already on the server. */
  onlineImg?: MeasureImage[] | null
  /** The server's record as it was when the author began to change it. Not sent to the server. */
  seen?: MeasureRecord<MeasurePhoto> | null
  /** Sub-items of a draft that lack one of their two counts. They aren't in `MeasureDetailList`. */
  begun?: { MeasureItemID: string; Total: number | ''; Burst: number | '' }[] | null
}

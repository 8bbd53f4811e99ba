import type { GridPhoto } from '@/native/photos/gridPhotos'

/** 1: the contractor. 2: the supervisor. 3: the owner. */
export type Party = 1 | 2 | 3

export interface MeasureItem {
  MeasureItemID: string
  MeasureItemName: string
  /** 1: what is measured. 2: one of its sub-items. */
  Level: 1 | 2
  ParentID: string
  /** 1: by floor. 2: by room. */
  MeasureMode: 1 | 2
  /** How a sub-item is measured, and what is good enough. */
  Guidelines: string
  /** Of a sub-item on the plan. 2: one child item at each point; otherwise all of them. */
  MeasurementMethod?: number | null
  CreateTime: string
  IsDeleted?: boolean
}

/** What is measured at a point on the plan. A value equal to a limit is good. */
export interface MeasureChildItem {
  MeasureChildItemID: string
  MeasureChildItemName: string
  /** The sub-item to which it belongs. */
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
  /** Of the sub-item. */
  CheckItemID: string
  /** [{ x, y }], in percent of the plan. */
  PointsJson: string
}

export interface MeasureModel {
  /** Given by the server. */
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
  CheckObj: Party
  PassRate: number | '' | null
  Description?: string | null
  CreaterID?: string
  UpdateName?: string
  UpdateTime?: string
  CreateTime?: string
  IsDeleted?: boolean
}

/** What was measured for one sub-item. */
export interface MeasureDetail {
  MeasureDetailID?: string
  MeasureID?: string
  MeasureItemID: string
  MeasureItemName: string
  /** Points measured. */
  Total: number
  /** Those of them that are out of tolerance. */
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
  /** [{ num, MeasureChildItemID, left, top, Status }] */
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

/** As it lies on this phone: a draft, or queued with the record whose key is `mainID`. */
export interface LocalPointsDetail extends MeasurePointsDetail {
  missionStatus: number
  mainID?: string | number
  saveLocalTime: string | number
  /** Like `PointsJson`: the values that its author knew the server to have. It stays on the phone. */
  seen?: string | null
  /** What was measured, as its author knew it: the dictionary may lose it before the points have left. It stays on the phone. */
  childItem?: MeasureChildItem | null
}

/** One party's measurement of one item on one floor or in one room. */
export interface MeasureRecord<Image = MeasureImage> {
  MeasureModel: MeasureModel
  MeasureDetailList: MeasureDetail[]
  ImgFileList: Image[] | null
  /** Of what was measured on the plan. */
  MeasurePointsDetailList?: MeasurePointsDetail[] | null
}

/** A photo of the phone, or one that the server has. */
export type MeasurePhoto = GridPhoto & Partial<MeasureImage>

/** A draft (`missionStatus` 0), or a record that waits for the next synchronisation (200). */
export interface LocalMeasure extends MeasureRecord<MeasurePhoto> {
  missionStatus: number
  saveLocalTime: string | number
  /** Photos that the server has. */
  onlineImg?: MeasureImage[] | null
  /** The record as its author knew the server to have it. It stays on the phone. */
  seen?: MeasureRecord<MeasurePhoto> | null
}

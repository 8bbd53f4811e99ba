import type { GridPhoto } from '@/native/photos/gridPhotos'
import type { PlanMark, ProblemContent, ProblemPlace } from '@/services/checkProblems/records'

type Nullable<Fields> = { [Field in keyof Fields]: Fields[Field] | null }

/** 255 is only ever read. */
export const STATION_STATUS = { HANDED_OVER: 1, COMPLETED: 2, VOID: 255 } as const

export const FINISHED = 'finish'
/** `FINISHED`, "2/5", or nothing as long as nobody has looked. */
export type Progress = string | null

export interface StationPlace {
  BuildingID: string | null
  BuildingName: string | null
  BuildingUnitID: string | null
  /** The unit's name stands under both names: those who read it don't agree on one. */
  BuildingUnitName: string | null
  UnitName: string | null
  FloorID: string | null
  FloorName: string | null
  /** Null for a whole floor. */
  RoomID: string | null
  RoomName: string | null
}

/** One watch over a construction step. */
export interface SupervisorLog extends StationPlace {
  /** Given by the server. */
  SupervisorLogID?: string
  SupervisorTypeID: string | null
  SupervisorTypeName: string | null
  ProfessionID: string | null
  ProfessionName: string | null
  ProjectID: string | null
  ProjectName: string | null
  /** "yyyy-MM-dd hh:mm", like the next one. */
  StartTime: string | null
  CompleteTime: string | null
  /** The place as text, in lines. */
  position: string | null
  ProjectPicUrl: string | null
  /** The marks on that plan as JSON text; null when there are none. */
  ProjectPicTagJson: string | null
  /** Why the watch isn't completed. */
  Remark: string | null
  Status: number
  /** Copies of the server may say it with a flag; it goes back as a number. */
  IsCompleted: 0 | 1 | boolean
  HandoverID: string | null
  HandoverName: string | null
  ConstructionDescription: Progress
  CheckDataDescription: Progress
  CheckProblemDescription: Progress
  CreaterID?: string
  CreaterName?: string
  CreateTime?: string
  /** Goes back as it came: the server tells by it what others have changed since the phone got its copy. */
  Version?: number
  IsDeleted?: boolean
}

/** What has to be watched over, in a tree below the professions. */
export interface SupervisorType {
  SupervisorTypeID: string
  SupervisorTypeName: string
  /** `NO_ID` for a type directly below its profession. */
  ParentCheckItemID: string
  ProfessionID: string
  ProfessionName: string
  /** "1": a type of side station. */
  CheckItemType: string
  CreateTime: string
  IsDeleted?: boolean
}

export interface StationCheckItem {
  SupervisorTypeCheckItemID: string
  SupervisorTypeID: string
  SupervisorTypeName: string
  /** A short label of the stage in which it is checked. */
  CheckStage: string
  CheckItemName: string
  CheckDescription: string
  /** A verdict needs a photo or a video. */
  IsUploadImg: boolean
  CreateTime: string
  IsDeleted?: boolean
}

/** What is measured for a check item. */
export interface StationTarget {
  SupervisorTypeTargetID: string
  SupervisorTypeCheckItemID: string
  TargetName: string
  TargetUnit: string
  ObjIndex: number
  IsDeleted?: boolean
}

/** A photo or a video: one of the phone, or one that the server has, which has a `FileUrl`. */
export interface StationFile extends GridPhoto {
  FileUrl?: string
  FileName?: string
  SupervisorTypeCheckItemID?: string
  SupervisorLogConstructionID?: string
}

/** Somebody's verdict on a check item, with all fields of that item. One item can have several. */
export interface ConstructionEntry extends Omit<StationCheckItem, 'IsDeleted'> {
  CreaterID: string
  CreaterName: string
  /** "yyyy-MM-dd hh:mm:ss" */
  CreateTime: string
  /** 1: passed. */
  IsComplete: 0 | 1 | boolean
  ConstructionDescription: string
  ImgList: StationFile[] | null
  /** These three come from the server. */
  SupervisorLogConstructionID?: string
  SupervisorLogID?: string
  /** The files as JSON text. */
  Attachment?: string | null
}

/** One target can be measured several times. */
export interface MeasuredValue extends Omit<StationTarget, 'IsDeleted'> {
  TargetValue: string | null
  /** Null until the server has it. */
  SupervisorLogCheckDataID?: string | null
  SupervisorLogID?: string
  CheckItemName: string
  SupervisorTypeID: string
  SupervisorTypeName: string
}

/** A problem as it lies in its record until that goes up: then it becomes a check problem. */
export interface StationProblem
  extends Omit<ProblemContent, keyof ProblemPlace | 'ProjectPicUrl' | 'ProjectPicTagJson'>, Nullable<ProblemPlace> {
  /** Always empty. */
  pics: never[]
  position: string | null
  ProjectPicUrl: string | null
  /** The marks as JSON text, or an empty list. */
  ProjectPicTagJson: string | PlanMark[]
  /** 0: a draft. 200: submitted. */
  missionStatus: number
  /** Its key within the record. */
  saveLocalTime: string
}

export interface StationRecord {
  SupervisorLog: SupervisorLog
  ConstructionList: ConstructionEntry[]
  CheckDataList: MeasuredValue[]
  CheckProblemList: StationProblem[]
}

/** As the phone keeps it: a draft (`missionStatus` 0), or waiting for the next synchronisation (200). */
export interface LocalStation extends StationRecord {
  saveLocalTime: string
  missionStatus: number
}

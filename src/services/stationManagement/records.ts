import type { GridPhoto } from '@/native/photos/gridPhotos'
import type { PlanMark, ProblemContent, ProblemPlace } from '@/services/checkProblems/records'

type Nullable<Fields> = { [Field in keyof Fields]: Fields[Field] | null }

export const STATION_STATUS = { HANDED_OVER: 1, COMPLETED: 2, VOID: 255 } as const

export const CHECKS_FINISHED = 'finish'
/** `CHECKS_FINISHED`, or a text about the state of the checks, such as "2/5". Null before the first check. */
export type CheckProgress = string | null

export interface StationPlace {
  BuildingID: string | null
  BuildingName: string | null
  BuildingUnitID: string | null
  /** Same as `UnitName`: some pages and servers read one field, some the other. */
  BuildingUnitName: string | null
  UnitName: string | null
  FloorID: string | null
  FloorName: string | null
  /** Null for a whole floor. */
  RoomID: string | null
  RoomName: string | null
}

/** A record of a supervisor who watches a construction step on site. */
export interface SupervisorLog extends StationPlace {
  /** Assigned by the server: empty in a new record. */
  SupervisorLogID?: string
  SupervisorTypeID: string | null
  SupervisorTypeName: string | null
  ProfessionID: string | null
  ProfessionName: string | null
  ProjectID: string | null
  ProjectName: string | null
  /** The form writes "yyyy-MM-dd hh:mm", as in `CompleteTime`; servers may use another format. */
  StartTime: string | null
  CompleteTime: string | null
  /** Names of building, unit, floor and room, each on its own line. */
  position: string | null
  ProjectPicUrl: string | null
  /** Marks on the plan `ProjectPicUrl`, as JSON text. */
  ProjectPicTagJson: string | null
  /** The reason why the work isn't completed. */
  Remark: string | null
  Status: number
  /** Servers may send a boolean; the phone sends 1 or 0. */
  IsCompleted: 0 | 1 | boolean
  HandoverID: string | null
  HandoverName: string | null
  ConstructionDescription: CheckProgress
  CheckDataDescription: CheckProgress
  /** The number of open problems, or `CHECKS_FINISHED`. The detail page puts a text such as "待整改（1/2）" here. */
  CheckProblemDescription: CheckProgress
  CreaterID?: string
  CreaterName?: string
  CreateTime?: string
  IsDeleted?: boolean
}

/** A type of construction work that needs supervision. Types form a tree below the professions. */
export interface SupervisorType {
  SupervisorTypeID: string
  SupervisorTypeName: string
  /** `NO_ID` for a type directly below its profession. */
  ParentCheckItemID: string
  ProfessionID: string
  ProfessionName: string
  /** 1: a type of side station. */
  CheckItemType: number | string
  CreateTime: string
  IsDeleted?: boolean
}

export interface StationCheckItem {
  SupervisorTypeCheckItemID: string
  SupervisorTypeID: string
  SupervisorTypeName: string
  /** Short label for the stage of work in which the item is checked. */
  CheckStage: string
  CheckItemName: string
  CheckDescription: string
  /** True if a verdict needs a photo or a video. */
  IsUploadImg: boolean
  CreateTime: string
  IsDeleted?: boolean
}

/** A value that has to be measured for a check item. */
export interface StationTarget {
  SupervisorTypeTargetID: string
  SupervisorTypeCheckItemID: string
  TargetName: string
  TargetUnit: string
  ObjIndex: number
  IsDeleted?: boolean
}

/** A photo or video on the phone, or on the server: then it has a `FileUrl`. */
export interface StationFile extends GridPhoto {
  FileUrl?: string
  FileName?: string
  SupervisorTypeCheckItemID?: string
  SupervisorLogConstructionID?: string
}

/** One user's verdict on a check item, with all fields of the item. Several users can judge the same item. */
export interface ConstructionEntry extends Omit<StationCheckItem, 'IsDeleted'> {
  CreaterID: string
  CreaterName: string
  CreateTime: string
  /** 1 or true: passed. */
  IsComplete: 0 | 1 | boolean
  ConstructionDescription: string
  ImgList: StationFile[] | null
  /** Assigned by the server, like `SupervisorLogID`: absent in a new entry. */
  SupervisorLogConstructionID?: string
  SupervisorLogID?: string
  /** The files as JSON text. */
  Attachment?: string | null
}

/** A measured value for a target. A target can have several. */
export interface MeasuredValue extends Omit<StationTarget, 'IsDeleted'> {
  TargetValue: string | null
  /** Assigned by the server; null for a new value. */
  SupervisorLogCheckDataID?: string | null
  SupervisorLogID?: string
  CheckItemName: string
  SupervisorTypeID: string
  SupervisorTypeName: string
}

/** A problem inside an unsent record. Once the record is sent, the server makes it a check problem. */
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
  /** Identifies the problem within its record. */
  saveLocalTime: string
}

export interface StationRecord {
  SupervisorLog: SupervisorLog
  ConstructionList: ConstructionEntry[]
  CheckDataList: MeasuredValue[]
  CheckProblemList: StationProblem[]
}

/** A record on the phone: a draft (`missionStatus` 0), or waiting for the next synchronisation (200). */
export interface LocalStation extends StationRecord {
  saveLocalTime: string
  missionStatus: number
  /**
   * For a record from the server: first the version that the user opened, then those that the phone may have sent
   * without getting a response. Absent for a new record, and if an older release of the application has stored it.
   */
  knownVersions?: StationRecord[]
}

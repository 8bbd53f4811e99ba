/** A building, or one of its units, with the floors on which a process item is accepted. */
export interface BuildingProgress {
  ContractRangeID: string
  ObjIndex: number
  BuildingID: string
  /** `NO_ID`, or none at all: the building isn't divided. */
  BuildingUnitID?: string
  ProjectID: string
  BuildingName: string
  UnitName?: string | null
  FloorCount: number
  /** Counted from the bottom; 0 or none: nothing is for sale there. */
  FloorForSale?: number | null
  /** The ids of all floors, the topmost first. */
  AllFloorGuidList: string[]
  FloorList: { FloorID: string; ObjIndex: number }[]
  /** How the user calls it; known once it was opened. */
  fullname?: string
}

/** Taken at a point of an acceptance. */
export interface AcceptancePhoto {
  FileUrl: string
  AcceptancePointName: string
  ProcessAcceptanceItemName: string
  PositionStr: string
  CreateTime: string
}

/** An evaluation of the project, as the server answers it. */
export interface EvaluatedBatch {
  InspectionBatchID: string
  InspectionBatchName: string
  EvaluationTime: string
  /** Lines between "|". */
  Result: string
  /** Empty: there is no report. */
  AssessmentReportUrl: string | null
}

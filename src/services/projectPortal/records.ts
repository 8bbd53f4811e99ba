/** A building, or one of its units, with the floors on which a process item is accepted. */
export interface BuildingProgress {
  ContractRangeID: string
  ObjIndex: number
  BuildingID: string
  /** `NO_ID` or absent if the building has no units. */
  BuildingUnitID?: string
  ProjectID: string
  BuildingName: string
  UnitName?: string | null
  FloorCount: number
  /** Number of the pre-sale floor, counted from the bottom; 0 or absent if there is none. */
  FloorForSale?: number | null
  /** The ids of all floors, topmost first. */
  AllFloorGuidList: string[]
  FloorList: { FloorID: string; ObjIndex: number }[]
  /** Name of the building and unit as the user reads it. Set when the user opens the building. */
  fullname?: string
}

/** A photo that was taken at an acceptance point. */
export interface AcceptancePhoto {
  FileUrl: string
  AcceptancePointName: string
  ProcessAcceptanceItemName: string
  PositionStr: string
  CreateTime: string
}

/** An evaluation of a project by outside inspectors. */
export interface EvaluatedBatch {
  InspectionBatchID: string
  InspectionBatchName: string
  EvaluationTime: string
  /** Several lines, joined with "|". */
  Result: string
  /** Empty if there is no report. */
  AssessmentReportUrl: string | null
}

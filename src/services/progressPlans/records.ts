/** A dated step of a building's plan. */
export interface PlanNode {
  ScheduleItemID: string
  /** The plan; each building has one. */
  ScheduleID: string
  ScheduleName: string
  ProID: string
  /** The two parts of its name. */
  NodeBreakdownName: string | null
  ScheduleItemName: string | null
  NodeLevelName: string
  /** As planned. */
  CompleteTime: string
  ActualCompleteTime: string | null
  /** 2: completed. */
  Status: number
  AuditStatus: number
  /** Who reports on it. */
  PrincipalID: string
  PrincipalName: string
  /** Who reviews its completion. */
  ReviewerID: string | null
  Reviewer: string | null
  ReportTime: string | null
}

/** A report or a decision on a node. */
export interface NodeRecording {
  ScheduleItemRecordingID: string
  ScheduleItemID: string
  Content: string
  RecordingType: number
  ReviewerID?: string | null
  Reviewer?: string | null
  AuditStatus: number
  CreaterName: string
  CreateTime: string
  CompanyLevelOrgName: string
  AccountHeadImg: string | null
}

export interface NodePhoto {
  FileUrl: string
  FileType: string
  Number: number
}

export interface BuildingPlan {
  ScheduleID: string
  BuildingName: string
  /** In percent. */
  OnTimeRate: number
  DelayCount: number
}

export interface NodeCounts {
  Count: number
  /** The completed nodes. */
  OnTimeCount: number
  DelayCount: number
}

export interface NodeAnswer {
  BuildingName: string
  ScheduleItemModel: PlanNode
  ScheduleItemRecordingList:
    | {
        ScheduleItemRecordingModel: NodeRecording
        ScheduleItemRecordingImgList: NodePhoto[] | null
      }[]
    | null
}

export interface NodeReport {
  ScheduleItemRecordingModel: Pick<
    NodeRecording,
    'ScheduleItemID' | 'Content' | 'RecordingType' | 'ReviewerID' | 'Reviewer'
  >
  ScheduleItemRecordingImgList: NodePhoto[]
}

export interface NodeDecision {
  ScheduleItemID: string
  Content: string
}

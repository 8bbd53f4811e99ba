/** A step in the plan of a building, with its date. */
export interface PlanNode {
  ScheduleItemID: string
  /** Id of the plan to which the node belongs. */
  ScheduleID: string
  ScheduleName: string
  ProID: string
  /** First part of the node's name; `ScheduleItemName` is the second. */
  NodeBreakdownName: string | null
  ScheduleItemName: string | null
  NodeLevelName: string
  /** The planned date. */
  CompleteTime: string
  ActualCompleteTime: string | null
  /** 2 if the node is completed. */
  Status: number
  AuditStatus: number
  /** Id of the person who reports on the node. */
  PrincipalID: string
  PrincipalName: string
  /** Id of the person who confirms that the node is completed. */
  ReviewerID: string | null
  Reviewer: string | null
  ReportTime: string | null
}

/** A report on a node, or a reviewer's decision about it. */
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
  /** Percentage of the completed and overdue nodes that were completed on time. */
  OnTimeRate: number
  DelayCount: number
}

export interface NodeCounts {
  Count: number
  /** Number of all completed nodes, even late ones. */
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

/** What a column of a template asks for. */
export const COLUMN = {
  SINGLE: 1,
  SEVERAL: 2,
  DATE: 4,
  PERCENT: 8,
  INTEGER: 16,
  DECIMAL: 32,
  FILE: 64,
  TEXT: 128,
} as const

/** A place in the organisation for which somebody answers. A level that it lacks has the empty id. */
export interface Unit {
  RegionOrgID: string
  RegionOrgName: string
  ParentProjectID: string
  ParentProjectName: string
  ProjectID: string
  ProjectName: string
  BuildingGroupID: string
  BuildingGroupName: string
  ContractRangeID: string
  ContractRangeName: string
}

export interface TemplateColumn {
  IGTDSID: string
  ColumnName: string
  ColumnProperties: number
  IsMustFill: boolean
  /** Separated by ",". */
  OptionSettings: string | null
  FillTips: string | null
  CreateTime: string
  CreaterID: string
}

export interface AnswerFile {
  FileUrl: string
  FileName?: string
  FileSize?: number
}

export interface FillColumn extends TemplateColumn {
  ColumnValue: string | number | null
  /** Of a file column: one at most. */
  photoList: AnswerFile[]
  /** Of the answer that the server has saved. */
  ID?: string
  ObjIndex: number
  InfoGetTaskID: string
}

export interface FillModel extends Unit {
  InfoGetTaskID: string
  /** Absent for a unit that was never saved. */
  InfoGetFillID?: string
  /** 0: it can't be filled in, and `Explanation` says why. */
  IsFill: number
  /** True where the user doesn't answer for the unit. */
  IsDeleted: number | boolean
  Explanation: string
  ObjIndex?: number
}

/** All that somebody says about one unit. */
export interface FillRow {
  InfoGetFillModel: FillModel
  InfoGetFillDetailsList: FillColumn[]
}

/** An answer as the server has it; 1 tells that it is submitted, and not recalled. */
export type SavedColumn = Pick<FillColumn, 'IGTDSID' | 'ColumnValue'> &
  Partial<Omit<FillColumn, 'IGTDSID' | 'ColumnValue'>> & { SubmitResult?: number }

/** From the server, or from a draft. */
export interface SavedRow {
  InfoGetFillModel: FillModel
  InfoGetFillDetailsList: SavedColumn[] | null
}

export interface CollectionTask {
  InfoGetTaskID: string
  InfoGetTaskName: string
  /** The deadline. */
  EndTime: string
  InfoGetTemplateID: string
  /** Down to which level the task asks: the server's business. */
  FillEimension: number
}

/** How many accounts have submitted a task, and how many haven't. */
export interface FollowedTask extends Pick<CollectionTask, 'InfoGetTaskID' | 'InfoGetTaskName' | 'EndTime'> {
  SubmitCount: number
  NotSubmitCount: number
}

export interface TaskAccount {
  UserName: string
  OrgName: string
  UpdateTime: string
}

export interface SummaryColumn {
  /** Also the name of the rows' field. */
  ColumnName: string
  ColumnProperties: number
}

export type SummaryRow = Record<string, string | number | null>

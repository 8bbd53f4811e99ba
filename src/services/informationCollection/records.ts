/** Kinds of answers that the columns of a template ask for. */
export const ANSWER_COLUMN_TYPE = {
  SINGLE: 1,
  SEVERAL: 2,
  DATE: 4,
  PERCENT: 8,
  INTEGER: 16,
  DECIMAL: 32,
  FILE: 64,
  TEXT: 128,
} as const

/** A region, project or part of a project for which a user answers. Levels that it doesn't have hold `NO_ID`. */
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
  /** The options to choose from, separated by ",". */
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
  /** The file of a file column; at most one. */
  photoList: AnswerFile[]
  /** Id of the answer on the server; absent before the first submission. */
  ID?: string
  ObjIndex: number
  InfoGetTaskID: string
}

export interface FillModel extends Unit {
  InfoGetTaskID: string
  /** Absent until the unit is submitted for the first time. */
  InfoGetFillID?: string
  /** 0 if the unit can't be filled in; `Explanation` then says why. */
  IsFill: number
  /** True if the user has declared that he isn't responsible for the unit. */
  IsDeleted: number | boolean
  Explanation: string
  ObjIndex?: number
}

/** The user's answers for one unit. */
export interface FillRow {
  InfoGetFillModel: FillModel
  InfoGetFillDetailsList: FillColumn[]
}

/**
 * An answer on the server. `SubmitResult` is 1 if the answer is submitted, and 0 after the user has recalled it. Some
 * servers leave it out.
 */
export type SavedFillColumn = Pick<FillColumn, 'IGTDSID' | 'ColumnValue'> &
  Partial<Omit<FillColumn, 'IGTDSID' | 'ColumnValue'>> & { SubmitResult?: number }

/** The answers for one unit, from the server or from a draft. */
export interface SavedFillRow {
  InfoGetFillModel: FillModel
  InfoGetFillDetailsList: SavedFillColumn[] | null
}

export interface CollectionTask {
  InfoGetTaskID: string
  InfoGetTaskName: string
  /** The deadline. */
  EndTime: string
  InfoGetTemplateID: string
  /** What each answer is about. 1: a region. 2: a project. 3: a section. 4: a group of buildings. */
  FillEimension: number
}

/** A task with the numbers of accounts that have submitted it, and that haven't. */
export interface OrganisationTask extends Pick<CollectionTask, 'InfoGetTaskID' | 'InfoGetTaskName' | 'EndTime'> {
  SubmitCount: number
  NotSubmitCount: number
}

export interface CollectionTaskAccount {
  UserName: string
  OrgName: string
  UpdateTime: string
}

export interface SummaryColumn {
  /** Title of the column, and name of its field in each row. */
  ColumnName: string
  ColumnProperties: number
}

export type SummaryRow = Record<string, string | number | null>

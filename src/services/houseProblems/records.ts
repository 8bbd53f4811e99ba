/** A problem that customer service has found in a home, as the server sends it and the phone stores it. */
export interface HomeCheckProblemModel {
  HomeCheckProblemID: string
  ProID: string
  Status: number
  /** See `houseProblemTypes`. */
  CheckProblemType: number
  CheckItemName?: string | null
  ProblemDescription?: string | null
  ProblemSupplement?: string | null
  /** The text of the level, such as "重要". */
  ProblemLevel?: string | null
  /** Absent in some problems, which have only the building's name. */
  BuildingID?: string | null
  BuildingName?: string | null
  /** Without the ending "单元". `FloorName` has no ending "层". */
  BuildingUnitName?: string | null
  FloorName?: string | null
  RoomName?: string | null
  FunctionalArea?: string | null
  RectificationID?: string | null
  RectificationOrgID?: string | null
  RectificationName?: string | null
  ContractorsID?: string | null
  ContractorsName?: string | null
  RetestName?: string | null
  RectificationDate?: string | null
  CreateTime: string
  /** Addresses of the photos, joined with commas. Lists show the first one. */
  Pics?: string | null
  ProjectPicUrl?: string | null
  /** The marks on the plan, as JSON text. */
  ProjectPicTagJson?: string | null
}

export interface HomeProblemTrackingModel {
  HomeProblemTrackingID: string
  /** The problem's `HomeCheckProblemID`. */
  CheckProblemID: string
  HomeProblemTrackingType: number
  Content?: string | null
  Pics?: string | null
  CreateTime: string
  CreaterName?: string | null
  CompanyLevelOrgName?: string | null
  AccountHeadImg?: string | null
  /** Whether a reply has reached customer service. */
  isReqSuccess?: boolean | null
}

/** A problem with all its steps, as the server sends it. */
export interface HouseProblemResponse {
  HomeCheckProblemModel: HomeCheckProblemModel
  HomeProblemTrackingList: { HomeProblemTrackingModel: HomeProblemTrackingModel }[] | null
}

/** A step on a house problem, as a form creates it. */
export interface HomeTrackingEntry {
  /** By this key the server recognises the step when it is sent again. */
  saveLocalTime: string
  CheckProblemID: string
  Content: string
  /** Paths of the photos on the phone. */
  pics: string[]
  /** The type of the step. A text if the form has read it from the address of its page. */
  HomeProblemTrackingType: string | number
  /** True if the user took the step on a record that was read from the server. The phone's copy isn't updated then. */
  onLine: boolean
  /** The id of the last event that the author had seen. Not sent to the server. */
  seen?: string
}

export interface HouseProblemProportion {
  ProblemCount: number
  /** The share of settled problems, in percent. */
  Proportion: number
}

/** Filter of a list of house problems. The server ignores absent fields. */
export interface HouseFilter {
  Status?: number
  ContractorsID?: string
  BuildIDList?: string[]
  BuildNameList?: string[]
  /** "yyyy-MM-dd hh:mm:ss" */
  CreateStartTime?: string
  CreateEndTime?: string
  OrderBy?: 'CreateTime desc'
  ProID?: string
}

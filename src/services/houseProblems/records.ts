/** A problem that customer service has found in a home, as the server answers it and the phone keeps it. */
export interface HomeCheckProblemModel {
  HomeCheckProblemID: string
  ProID: string
  Status: number
  /** See `houseProblemTypes`. */
  CheckProblemType: number
  CheckItemName?: string | null
  ProblemDescription?: string | null
  ProblemSupplement?: string | null
  /** The level's text. */
  ProblemLevel?: string | null
  /** Some problems know their building by its name alone. */
  BuildingID?: string | null
  BuildingName?: string | null
  /** Unit and floor are named without "单元" and "层". */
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
  /** Addresses, joined with commas; lists show the first. */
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

/** A problem with all that happened to it. */
export interface HouseBundle {
  HomeCheckProblemModel: HomeCheckProblemModel
  HomeProblemTrackingList: { HomeProblemTrackingModel: HomeProblemTrackingModel }[] | null
}

/** What somebody says to a problem, as a form builds it. */
export interface HomeTrackingEntry {
  /** Made when the form opens, and kept through every attempt. */
  saveLocalTime: string
  CheckProblemID: string
  Content: string
  /** Files of the phone. */
  pics: string[]
  /** A form keeps it as the text that its address names. */
  HomeProblemTrackingType: string | number
  /** Made from the server's own record: the phone's copies are left alone. */
  onLine: boolean
  /** See `TrackingStep`. */
  seen?: string
}

export interface HouseFigures {
  ProblemCount: number
  /** How many of them are settled, in percent. */
  Proportion: number
}

/** Absent fields mean nothing to the server. */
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

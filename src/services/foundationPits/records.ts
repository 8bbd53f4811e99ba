import type { FileItem } from '../attachments'

/** One observation of a monitored foundation pit. */
export interface FoundationPit {
  FoundationPitID: string
  FoundationPitCode: string
  FoundationPitSchemeID: string
  ProjectName: string
  /** Status of the observation's review. */
  Status: number
  /** Result of the observation. 1: warning. 2: normal. */
  ObservationState: number
  ObservationTime: string | null
  /** When the observation was due. */
  EstimatedObservationTime: string | null
  NextObservationTime: string | null
  CreaterID: string
  CreaterName: string
  CreateTime: string
  /** The firm that monitors the pit. */
  CompanyOrgName: string
  ReviewerID: string
  ReviewerName: string
  Remarks: string | null
  /** Addresses of the photos, joined with commas. */
  ImgUrl: string | null
  IsDeleted: number
}

export const PIT_REVIEW_STATUS = { WAITING: 1, PASSED: 2, REJECTED: 3 } as const

/** The values measured at one point of a pit, and their warning limits. */
export interface PitPoint {
  ID: string
  MonitorProjectID: string
  MonitorProjectName: string
  Dot: string
  CumulativeValue: number | string | null
  CumulativeWarningValue: number | string | null
  RateOfChange: number | string | null
  CumulativeWarningValueOfChangeRate: number | string | null
  /** Force in an anchor or a strut. */
  Power: number | string | null
}

export type PitFile = Omit<FileItem, 'FileItemID' | 'FileItemName'>

export interface PitRecord {
  FoundationPitModel: FoundationPit
  FoundationPitDetailsList: PitPoint[] | null
  FoundationPitFileList: PitFile[] | null
}

type Party<Name extends string, Contact extends string = Name> = Record<
  `${Name}UnitName` | `${Contact}ContactName` | `${Contact}Mobile`,
  string | null
>

/** The scheme by which a pit is monitored, and the firms that take part. */
export interface PitScheme
  extends Party<'Construct'>, Party<'Design'>, Party<'Construction'>, Party<'Monitoring'>, Party<'Supervisory'> {
  FoundationPitSchemeID: string
  /** Result of the newest observation. 1: warning. 2: normal. */
  ObservationState: number
  ProjectName: string
  MonitorLevel: number
  GeneralContractorName: string | null
  GeneralContactName: string | null
  GeneralMobile: string | null
  ExcavationTime: string | null
  MaxDepth: number | string | null
  Area: number | string | null
  MonitorProjectNameStr: string | null
  SupportNameStr: string | null
}

/** A file of a monitoring scheme. `FileType` is the category under which the page shows it. */
export type SchemeFile = PitFile & { FileType: string }

export interface SchemeRecord {
  FoundationPitSchemeModel: PitScheme
  FoundationPitSchemeFileList: SchemeFile[] | null
}

/** `State` 1: observations that wait for the user. 2: those that he has handled. 3: those of which he got a copy. */
export interface PitListFilter {
  State: number
  IsDeleted: 0
  OrderBy: string
}

export interface SchemePitFilter {
  FoundationPitSchemeID: string
  IsDeleted: 0
  OrderBy: string
}

export interface PitReview {
  FoundationPitID: string
  Opinion: string
}

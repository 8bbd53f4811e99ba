import type { FileItem } from '../attachments'

/** One observation of a pit that is monitored. */
export interface FoundationPit {
  FoundationPitID: string
  FoundationPitCode: string
  FoundationPitSchemeID: string
  ProjectName: string
  /** Of its review. */
  Status: number
  /** What was observed. */
  ObservationState: number
  ObservationTime: string | null
  /** When it was due. */
  EstimatedObservationTime: string | null
  NextObservationTime: string | null
  CreaterID: string
  CreaterName: string
  CreateTime: string
  /** The firm that observes. */
  CompanyOrgName: string
  ReviewerID: string
  ReviewerName: string
  Remarks: string | null
  /** The addresses of its photos, joined with commas. */
  ImgUrl: string | null
  IsDeleted: number
}

export const REVIEW = { WAITING: 1, PASSED: 2, REJECTED: 3 } as const

/** What one point showed, beside the values at which it warns. */
export interface PitPoint {
  ID: string
  MonitorProjectID: string
  MonitorProjectName: string
  Dot: string
  CumulativeValue: number | string | null
  CumulativeWarningValue: number | string | null
  RateOfChange: number | string | null
  CumulativeWarningValueOfChangeRate: number | string | null
  /** Of an anchor or a strut. */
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

/** Who monitors a pit, and how. */
export interface PitScheme
  extends Party<'Construct'>, Party<'Design'>, Party<'Construction'>, Party<'Monitoring'>, Party<'Supervisory'> {
  FoundationPitSchemeID: string
  /** Of the newest observation. */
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

/** `FileType` is the category under which it is shown. */
export type SchemeFile = PitFile & { FileType: string }

export interface SchemeRecord {
  FoundationPitSchemeModel: PitScheme
  FoundationPitSchemeFileList: SchemeFile[] | null
}

/** 1: waits for the user. 2: he has handled it. 3: he got a copy. */
export interface PitWish {
  State: number
  IsDeleted: 0
  OrderBy: string
}

export interface SchemePitWish {
  FoundationPitSchemeID: string
  IsDeleted: 0
  OrderBy: string
}

export interface PitReview {
  FoundationPitID: string
  Opinion: string
}

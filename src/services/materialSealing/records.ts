import type { Edited } from '../edits'

/** A sealed sample of a material, with which the deliveries are compared. */
export interface MaterialSealing extends Edited {
  MaterialSealingID: string
  ProjectID: string
  ProName: string
  ProOrgID: string
  MaterialTypeID: string
  MaterialTypeName: string
  MaterialName: string
  BrandName: string
  PlaceOrigin: string
  UsePart: string
  /** The unit that delivered it. */
  FromOrg: string
  MaterialSealTime: string
  MaterialModel: string
  Spec: string
  Remark: string | null
  Status: number
  /** The cover photo. */
  ImgUrl: string
  CreaterOrgID: string
  IsDeleted: boolean
  CreateTime: string
}

export const SAMPLE_STATUS = { DRAFT: 1, IN_APPROVAL: 2, APPROVED: 3, VOID: 255 } as const

export interface SealingImage {
  /** The server gives it. */
  MaterialSealingImageID?: string
  FileUrl: string
  IsDeleted?: boolean
}

export interface SealingRecord {
  MaterialSealing: MaterialSealing
  MaterialSealingImagesList: SealingImage[] | null
}

export interface SealingFilter {
  ProjectID?: string
  /** A part of the name, the brand or the model. */
  KeyWord: string | null
  IsDeleted: boolean
  MaterialTypeID: string | null
  Status?: number
  OrderBy: string
}

export const canEditSample = (
  { Status, CreaterOrgID }: Pick<MaterialSealing, 'Status' | 'CreaterOrgID'>,
  OrgID?: string,
) => Status === SAMPLE_STATUS.DRAFT && CreaterOrgID === OrgID

/** A new one has neither an id nor what the server says of its author. */
export interface SentSealing {
  MaterialSealing: Partial<MaterialSealing>
  MaterialSealingImagesList: SealingImage[]
}

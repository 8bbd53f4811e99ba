import type { LastEditFields } from '../edits'

/** A sealed sample of a material, with which deliveries are compared. */
export interface MaterialSealing extends LastEditFields {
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
  /** The firm that delivered the sample. */
  FromOrg: string
  MaterialSealTime: string
  MaterialModel: string
  Spec: string
  Remark: string | null
  Status: number
  /** Address of the cover photo. */
  ImgUrl: string
  CreaterOrgID: string
  IsDeleted: boolean
  CreateTime: string
}

export const SEALED_SAMPLE_STATUS = { DRAFT: 1, IN_APPROVAL: 2, APPROVED: 3, VOID: 255 } as const

export interface SealingImage {
  /** Absent until the server has stored the picture. */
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
  /** Text to search for in the name, the brand and the model. */
  KeyWord: string | null
  IsDeleted: boolean
  MaterialTypeID: string | null
  Status?: number
  OrderBy: string
}

export const canEditSealedSample = (
  { Status, CreaterOrgID }: Pick<MaterialSealing, 'Status' | 'CreaterOrgID'>,
  OrgID?: string,
) => Status === SEALED_SAMPLE_STATUS.DRAFT && CreaterOrgID === OrgID

/** The request of the form. A new sample has no id, and no fields about its author. */
export interface SealingToSave {
  MaterialSealing: Partial<MaterialSealing>
  MaterialSealingImagesList: SealingImage[]
}

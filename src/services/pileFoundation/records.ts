/** Whether an accepted pile has been declared; `PILE_FOUNDATION_STATUS` has the texts. */
export const PILE_STATUS = { UNDECLARED: 1, DECLARED: 2 } as const

/** A drawing that shows where the piles of a contract stand. */
export interface PileDrawing {
  ProjectPicID: string
  PicName: string
  PicUrl: string
  IncContractID: string
  ContractName: string
}

/** An accepted pile. */
export interface PilingAcceptanceModel {
  PilingAcceptanceID: string
  ProjectID: string
  ProjectName: string
  ProjectPicID: string
  PicUrl: string
  PicName: string
  IncContractID: string
  ContractName: string
  /** Position on the drawing as JSON text: `{ left, top }` in percent. */
  ProjectPicTagJson: string
  PilingNo: string
  /** The `id` of the pile type, as text. */
  PilingTypeID: string
  PilingTypeName: string
  PilingRadiusID: string
  PilingRadiusName: string
  PileMachineNo: string
  Remark: string | null
  HeadImgUrl: string
  ApplyTime: string
  Status: number
  Creater: string
  CreaterID: string
  CreateTime: string
}

export interface PilingAcceptanceImg {
  PilingAcceptanceImgID: string
  PilingAcceptanceID: string
  PicUrl: string
  /** Index among all photos of the pile, from 0. */
  Number: number
  /** Id of the photo type, if the pile type asks for certain photos. */
  ParameterExtID?: string | null
}

/** A pile type. The setting with the code "K" lists all of them. */
export interface PileType {
  id: string | number
  type: string
  /** Examples of good photos. */
  imgList?: { url: string }[]
  guideText?: string
}

export const PILE_DRAWING_TYPE = 5

export interface DrawingFilter {
  PicType: typeof PILE_DRAWING_TYPE
  ProID: string
  IsDeleted: 0
  /** Finds only the drawing with this id. */
  ProjectPicID?: string | null
  PicName?: null
  Orderby?: string
}

/** A pile on a drawing; `Key` is its `PilingAcceptanceID`. */
export interface PileMark {
  Key: string
  Status: number
  /** Position as JSON text: `{ left, top }` in percent. */
  Value: string
}

/** Position of a new pile, which the drawing page passes to the pile form. */
export type NewPilePosition = Pick<
  PilingAcceptanceModel,
  'ProjectPicID' | 'PicUrl' | 'PicName' | 'IncContractID' | 'ContractName' | 'ProjectPicTagJson'
>

type GivenByServer = 'PilingAcceptanceID' | 'Status' | 'Creater' | 'CreaterID' | 'CreateTime'

export interface PileImage {
  PicUrl: string
  Number: number
  ParameterExtID?: string
}

export interface PileToSave {
  PilingAcceptanceModel: {
    [Field in Exclude<keyof PilingAcceptanceModel, GivenByServer>]?: PilingAcceptanceModel[Field] | null
  }
  PilingAcceptanceImgList: PileImage[]
}

export interface PileRecord {
  PilingAcceptanceModel: PilingAcceptanceModel
  PilingAcceptanceImgList: PilingAcceptanceImg[] | null
}

/** Dictionary rows, as the server keeps them and the phone stores them. The all-zero id means: no parent. */
export interface Profession {
  ProfessionID: string
  ProfessionName: string
  CreateTime: string
}

export interface CheckItem {
  CheckItemID: string
  CheckItemName: string
  /** 1: quality. 2: safety. */
  CheckItemType: 1 | 2
  ParentCheckItemID: string
  ProfessionID: string
  ProfessionName: string
  CreateTime: string
}

/** A description that the registration of a problem offers. */
export interface CommonProblem {
  ProblemID: string
  CheckItemID: string
  CheckItemName: string
  ProblemDescription: string
  /** 1: daily inspection. */
  ProblemType: number
  ProblemLevel: string
}

export interface ProcessAcceptanceItem {
  ProcessAcceptanceItemID: string
  ProcessAcceptanceItemName: string
  ParentProcessAcceptanceItemID: string
  ProfessionID: string
  ProfessionName: string
  /** 1: a key item. */
  AcceptanceSubject: number
  /** 1: accepted by floor. 2: by room. 0: not by place. */
  ProcessAcceptanceType: 0 | 1 | 2
  /** With this item a floor of the main structure stands. */
  IsSubjectProgress?: boolean
  CreateTime: string
}

export interface AcceptancePoint {
  AcceptancePointID: string
  AcceptancePointName: string
  AcceptanceCriteria: string
  ProcessAcceptanceItemID: string
  CreateTime: string
}

export interface Parameter {
  ParameterID: string
  Code: string
  /** Often JSON text. */
  Value: string
}

export interface ProjectPic {
  ProjectPicID: string
  ProID: string
  PicName: string
  PicType: number
  PicUrl: string
}

/** A piece of work in a section of the project, with the firm that does it. */
export interface ContractRange {
  ContractRangeID: string
  ContractRangeName: string
  PrimaryContractRangeID: string
  ProID: string
  ContractorsID: string
  ContractorsName: string
}

/** Staff of the owner's organisations. */
export interface CompanyPerson {
  id: string
  username: string
  mphone: string
  headimg: string
  firstletter: string
  OrgID: string
  PostName: string
  /** 40: has left. */
  status: number
}

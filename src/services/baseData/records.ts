/** A trade, such as civil engineering, to which check items and process items belong. */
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
  /** `NO_ID` for a top-level item. */
  ParentCheckItemID: string
  ProfessionID: string
  ProfessionName: string
  CreateTime: string
}

/** A problem description that forms offer for a check item. */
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
  /** `NO_ID` for a top-level item. */
  ParentProcessAcceptanceItemID: string
  ProfessionID: string
  ProfessionName: string
  /** 1: a key item. */
  AcceptanceSubject: number
  /** 1: accepted floor by floor. 2: room by room. 0: not by place. */
  ProcessAcceptanceType: 0 | 1 | 2
  /** Marks the item that shows the progress of the main structure. */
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

/** A piece of work in a contract section, with the company that does it. */
export interface ContractRange {
  ContractRangeID: string
  ContractRangeName: string
  PrimaryContractRangeID: string
  ProID: string
  ContractorsID: string
  ContractorsName: string
}

/** A member of staff in one of the owner's organisations. */
export interface CompanyPerson {
  id: string
  username: string
  mphone: string
  headimg: string
  firstletter: string
  OrgID: string
  PostName: string
  /** 40: the person has left the organisation. */
  status: number
}

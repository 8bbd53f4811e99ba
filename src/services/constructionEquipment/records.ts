/** A large machine on a site. Its status is that of its newest inspection. */
export interface Equipment {
  MEID: string
  ProjectID: string
  ProjectName: string
  EquipmentNo: string
  /** Kind of machine. */
  ParameterExtName: string | null
  Position: string | null
  ContractRangeName: string
  /** The firm that uses the machine. */
  PrimaryCompanyName: string
  /** 1: normal. 2: something abnormal. 4: a warning. -1: unknown. */
  Status: number
}

export interface InspectedItem {
  GroupName: string
  Content: string
  IsNormal: boolean
  InspectionResult: string
  /** The problem that was registered for this item. */
  CheckProblemID: string | null
}

export interface EquipmentRecordRow {
  MEIRID: string
  MEID: string
  CreateTime: string
  CreaterName: string
  Status: number
}

export interface EquipmentRecord extends EquipmentRecordRow, Omit<Equipment, 'ProjectID' | 'EquipmentNo'> {
  /** The filled-in check sheets. */
  FileList: { FileName: string; FileUrl: string }[] | null
  RecordItemList: InspectedItem[] | null
}

export interface EquipmentDetails {
  MechanicalEquipmentModel: Equipment
  ExtModel: { EquipmentModel: string } | null
  RecordList: EquipmentRecordRow[] | null
}

import { defineTable } from '../store/table'

export interface MechanicalEquipment {
  MEID: string
  ProjectID: string
  EquipmentNo: string
  /** The kind of machine. */
  ParameterExtName: string
  /** 1: normal. 2: something abnormal. 4: warning. */
  Status: 1 | 2 | 4
  [field: string]: unknown
}

export const mechanicalEquipment = defineTable<MechanicalEquipment>('mechanicalEquipment', 'MEID', { project: 'ProjectID' })

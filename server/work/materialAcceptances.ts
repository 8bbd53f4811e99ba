import { defineTable } from '../store/table'

export interface MaterialAcceptance {
  MaterialAcceptanceID: string
  ProjectID: string
  AcceptanceName: string
  /** 1 to 3: under way. 4: accepted. 5: failed. 255: void. */
  Status: number
  PlanDate: string
  CreateTime: string
  CreaterID: string
  /** When the last party decided. */
  AcceptanceTime: string | null
  [field: string]: unknown
}

export const materialAcceptances = defineTable<MaterialAcceptance>('materialAcceptance', 'MaterialAcceptanceID', { project: 'ProjectID' })

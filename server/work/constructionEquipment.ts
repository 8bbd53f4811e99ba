import type { Equipment, InspectedItem } from '../../src/services/constructionEquipment/records'
import { compareNewestFirst } from '../company/lists'
import type { Store } from '../store/store'
import { defineTable } from '../store/table'

export const EQUIPMENT_STATUS = { NORMAL: 1, ABNORMAL: 2, WARNING: 4, UNKNOWN: -1 } as const

export interface MechanicalEquipment extends Omit<Equipment, 'Status'> {
  EquipmentModel: string
  /** ID of the kind of machine. */
  ParameterExtID: string
  /** 1: in use. 2: taken down. */
  EnableStatus: number
  CreateTime: string
}

export interface EquipmentInspection {
  MEIRID: string
  MEID: string
  CreateTime: string
  CreaterName: string
  Status: number
  FileList: { FileName: string; FileUrl: string }[]
  RecordItemList: InspectedItem[]
}

export const mechanicalEquipment = defineTable<MechanicalEquipment>('mechanicalEquipment', 'MEID', {
  project: 'ProjectID',
})
export const equipmentInspections = defineTable<EquipmentInspection>('equipmentInspection', 'MEIRID', {
  by: 'MEID',
  of: mechanicalEquipment,
})

const newestFirst = compareNewestFirst(({ CreateTime }: { CreateTime: string }) => CreateTime)

export const findEquipmentInspections = (store: Store, MEID: string) =>
  store.table(equipmentInspections).where({ MEID }).sort(newestFirst)

/** Machines in use, each with the status that its newest inspection found; `UNKNOWN` if there was none. */
export function findMachinesInUse(store: Store, fields: Partial<MechanicalEquipment> = {}) {
  const newest = new Map<string, EquipmentInspection>()
  for (const inspection of store.table(equipmentInspections).all()) {
    const known = newest.get(inspection.MEID)
    if (!known || known.CreateTime <= inspection.CreateTime) newest.set(inspection.MEID, inspection)
  }
  return store
    .table(mechanicalEquipment)
    .where({ EnableStatus: 1, ...fields })
    .map((machine) => ({ ...machine, Status: newest.get(machine.MEID)?.Status ?? EQUIPMENT_STATUS.UNKNOWN }))
    .sort((one, other) => other.Status - one.Status || newestFirst(one, other))
}

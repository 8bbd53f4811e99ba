import type { AcceptanceModel, ProcessAcceptanceRecord } from '../../src/services/processAcceptance/records'
import { isLate } from '../../src/services/processAcceptance/rules'
import { readTime } from '../action'
import { newestBy } from '../company/lists'
import { zeroId } from '../company/records'
import { parameters } from '../dictionaries/records'
import type { Store } from '../store/store'
import { defineTable } from '../store/table'

export type StoredModel = AcceptanceModel & {
  ProcessAcceptanceID: string
  CreaterID: string
  DeclareTime: string
  UpdateTime: string
  EndTime: string | null
}

/** A whole acceptance, as phones send and receive it. */
export interface ProcessAcceptance extends ProcessAcceptanceRecord {
  ProcessAcceptanceID: string
  ProID: string
  ProcessAcceptanceModel: StoredModel
}

export const processAcceptances = defineTable<ProcessAcceptance>('processAcceptance', 'ProcessAcceptanceID', {
  project: 'ProID',
})

/** Tells who has waited, or waits, for longer than the group allows. */
export function latenessIn(store: Store) {
  const hours = Number(store.table(parameters).where({ Code: 'AB' })[0]?.Value ?? 0)
  return ({ Status, DeclareTime, EndTime }: StoredModel) =>
    isLate({ Status, declared: readTime(DeclareTime) ?? 0, ended: readTime(EndTime) ?? 0 }, hours)
}

/** Where its process item stands at each of its places. */
export const statesOf = ({ ProcessAcceptanceSiteList, ProcessAcceptanceModel: model }: ProcessAcceptance) =>
  ProcessAcceptanceSiteList.map((site) => ({
    ...site,
    BuildingUnitID: site.BuildingUnitID ?? zeroId,
    FloorID: site.FloorID ?? zeroId,
    RoomID: site.RoomID ?? zeroId,
    ProcessAcceptanceItemID: model.ProcessAcceptanceItemID,
    ProcessAcceptanceItemName: model.ProcessAcceptanceItemName,
    Status: model.Status,
    UpdateTime: model.UpdateTime,
  }))

/** Of one place the state that holds stands before those that are past. */
export const newestFirst = newestBy(({ UpdateTime }: { UpdateTime: string }) => UpdateTime)

export type AcceptanceWish = Partial<ProcessAcceptanceRecord> & {
  ID?: string
  IsPass?: boolean | null
  saveLocalTime?: string | number
}

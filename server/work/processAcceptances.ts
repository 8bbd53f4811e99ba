import type { AcceptanceModel, ProcessAcceptanceRecord } from '../../src/services/processAcceptance/records'
import { isAcceptanceLate } from '../../src/services/processAcceptance/rules'
import { parseTime } from '../action'
import { compareNewestFirst } from '../company/lists'
import { NO_ID } from '../company/records'
import { settingParameters } from '../dictionaries/records'
import type { Store } from '../store/store'
import { defineTable } from '../store/table'

export type StoredAcceptanceModel = AcceptanceModel & {
  ProcessAcceptanceID: string
  CreaterID: string
  DeclareTime: string
  UpdateTime: string
  EndTime: string | null
}

/** An acceptance with its people, places, steps and checked points. */
export interface ProcessAcceptance extends ProcessAcceptanceRecord {
  ProcessAcceptanceID: string
  ProID: string
  ProcessAcceptanceModel: StoredAcceptanceModel
}

export const processAcceptances = defineTable<ProcessAcceptance>('processAcceptance', 'ProcessAcceptanceID', {
  project: 'ProID',
})

/** Returns a function that tells whether an acceptance took, or has waited, longer than the group allows. */
export function createAcceptanceLatenessCheck(store: Store) {
  const hours = Number(store.table(settingParameters).where({ Code: 'AB' })[0]?.Value ?? 0)
  return ({ Status, DeclareTime, EndTime }: StoredAcceptanceModel) =>
    isAcceptanceLate({ Status, declared: parseTime(DeclareTime) ?? 0, ended: parseTime(EndTime) ?? 0 }, hours)
}

/** The status of the process item at each place of the acceptance. */
export const listAcceptanceStatusByPlace = ({
  ProcessAcceptanceSiteList,
  ProcessAcceptanceModel: model,
}: ProcessAcceptance) =>
  ProcessAcceptanceSiteList.map((site) => ({
    ...site,
    BuildingUnitID: site.BuildingUnitID ?? NO_ID,
    FloorID: site.FloorID ?? NO_ID,
    RoomID: site.RoomID ?? NO_ID,
    ProcessAcceptanceItemID: model.ProcessAcceptanceItemID,
    ProcessAcceptanceItemName: model.ProcessAcceptanceItemName,
    Status: model.Status,
    UpdateTime: model.UpdateTime,
  }))

/** Sorts by the last change, so that the present state of a place comes before its former ones. */
export const compareLatestUpdateFirst = compareNewestFirst(({ UpdateTime }: { UpdateTime: string }) => UpdateTime)

export type AcceptanceRequest = Partial<ProcessAcceptanceRecord> & {
  ID?: string
  IsPass?: boolean | null
}

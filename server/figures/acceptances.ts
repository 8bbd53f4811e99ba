/*
 * Counts process acceptances for reports: how many there are, how many are late and how many were
 * ever rejected. `acceptancesByProject` makes both judgements once for each acceptance, and the
 * figures by place, by building and in total all build on its result. `timelyAcceptanceRates` goes
 * another way: it reads the store directly for one section and takes no period into account.
 */
import { ACCEPTANCE_STATUS, ACCEPTANCE_LOG_TYPE } from '../../src/services/processAcceptance/rules'
import { groupBy } from '../../src/utils/lists'
import { buildings } from '../company/records'
import { processItems } from '../dictionaries/records'
import type { Store } from '../store/store'
import { createAcceptanceLatenessCheck, type ProcessAcceptance, processAcceptances } from '../work/processAcceptances'
import {
  recordsOfAllProjects,
  type ReportCountingRules,
  placeNamingFor,
  createReportRowsByPlace,
  punctualityCounts,
  type ReportCall,
  reportedBuildings,
  findReportedRecords,
  percentageOf,
} from './report'

/**
 * Void acceptances are left out of all figures here, including the rates by process item.
 */
const counts = ({ ProcessAcceptanceModel }: ProcessAcceptance) =>
  ProcessAcceptanceModel.Status !== ACCEPTANCE_STATUS.VOID

const acceptances: ReportCountingRules<ProcessAcceptance> = {
  table: processAcceptances,
  projectOf: ({ ProID }) => ProID,
  counts,
  // The time of creation places an acceptance in a period, not the time when it passed.
  timeOf: ({ ProcessAcceptanceModel }) => ProcessAcceptanceModel.CreateTime,
}

interface Judged {
  acceptance: Readonly<ProcessAcceptance>
  isLate: boolean
  /** Whether the acceptance was ever rejected, even if it has passed since. */
  wasRejected: boolean
}

export function acceptancesByProject(call: ReportCall): Map<string, Judged[]> {
  // The check is created once for the call and then used for each acceptance.
  const isLate = createAcceptanceLatenessCheck(call.store)
  const judged = findReportedRecords(call, acceptances).map((acceptance) => ({
    acceptance,
    isLate: isLate(acceptance.ProcessAcceptanceModel),
    wasRejected: acceptance.ProcessAcceptanceSiteLog.some(({ LogType }) => LogType === ACCEPTANCE_LOG_TYPE.REJECTED),
  }))
  return groupBy(judged, ({ acceptance }) => acceptance.ProID)
}

function acceptanceCounts(rows: readonly Judged[]) {
  // The counts overlap: an acceptance that is late and was once rejected is in both `OverdueCount`
  // and `NotPassCount`, so they must not be added up.
  const { count: TotalCount, overdue: OverdueCount } = punctualityCounts(rows)
  return { TotalCount, OverdueCount, NotPassCount: rows.filter(({ wasRejected }) => wasRejected).length }
}

export const countAcceptancePunctuality = (call: ReportCall) =>
  punctualityCounts(recordsOfAllProjects(acceptancesByProject(call)))

export function acceptanceCountsByPlace(call: ReportCall) {
  // Grouped once, before the rows are made; `own` then picks from this map.
  const all = acceptancesByProject(call)
  return createReportRowsByPlace(call, placeNamingFor(call), (own) => acceptanceCounts(own(all)))
}

/** Counts the acceptances of each building. One that covers several buildings counts in each of them. */
export function acceptanceCountsByBuilding(call: ReportCall) {
  // The set removes repeated buildings: an acceptance on two floors of building A and one of
  // building B gives one entry for A and one for B. The counts of all buildings can therefore add
  // up to more than the project's total.
  const places = recordsOfAllProjects(acceptancesByProject(call)).flatMap((row) =>
    Array.from(new Set(row.acceptance.ProcessAcceptanceSiteList.map(({ BuildingID }) => BuildingID)), (building) => ({
      building,
      row,
    })),
  )
  const ofBuilding = groupBy(places, ({ building }) => building)
  // Starting from the buildings keeps those without acceptances in the report.
  return reportedBuildings(call).map(({ BuildingID, BuildingName }) => ({
    BuildingID,
    BuildingName,
    ...acceptanceCounts((ofBuilding.get(BuildingID) ?? []).map(({ row }) => row)),
  }))
}

interface Place {
  ProID: string
  ContractRangeID: string
}

/** The percentage of acceptances in time, for each process item in a section. */
export function timelyAcceptanceRates(store: Store, { ProID, ContractRangeID }: Place) {
  // Buildings carry the section as `PrimaryContractRangeID`; acceptances only name their
  // buildings, so the section is found through them.
  const own = new Set(
    store
      .table(buildings)
      .where({ PrimaryContractRangeID: ContractRangeID })
      .map(({ BuildingID }) => BuildingID),
  )
  const isLate = createAcceptanceLatenessCheck(store)
  // One site in the section is enough. An acceptance that spans two sections counts fully in both.
  const models = store
    .table(processAcceptances)
    .where({ ProID })
    .filter((row) => counts(row) && row.ProcessAcceptanceSiteList.some(({ BuildingID }) => own.has(BuildingID ?? '')))
    .map(({ ProcessAcceptanceModel }) => ProcessAcceptanceModel)
  const ofItem = groupBy(models, (model) => model.ProcessAcceptanceItemID)
  return store
    .table(processItems)
    .all()
    .flatMap(({ ProcessAcceptanceItemID, ProcessAcceptanceItemName: Name }) => {
      // Process items without acceptances are left out instead of appearing with a rate of zero.
      // With eight acceptances, two of them late, the rate is `percentageOf(6, 8)`.
      const rows = ofItem.get(ProcessAcceptanceItemID)
      return rows ? { Name, CCount: percentageOf(rows.length - rows.filter(isLate).length, rows.length) } : []
    })
}

/*
 * Works out the figures on material deliveries whose acceptance has ended: how many were in time
 * and passed, by place and by material type, and how long the people who accept them took. Nearly
 * everything starts from `deliveriesByProject`, which finds the deliveries of a report and judges
 * each one once. The counting functions then work on these verdicts, while the waiting times are
 * read from the track list of each delivery.
 */
import { hasPersonIdAndName, MATERIAL_STATUS, MATERIAL_TRACK_TYPE } from '../../src/services/materialAcceptance/rules'
import { groupBy } from '../../src/utils/lists'
import { parseTime, throwRefusal } from '../action'
import { HOUR, startOfDay } from '../times'
import { type MaterialAcceptance, materialAcceptances } from '../work/materialAcceptances'
import {
  recordsOfAllProjects,
  type ReportCountingRules,
  placeNamingFor,
  createReportRowsByPlace,
  punctualityCounts,
  type ReportCall,
  findReportedRecords,
  percentageOf,
} from './report'

const { ACCEPTED, FAILED, LEFT, DOWNGRADED } = MATERIAL_STATUS
/**
 * Typed as plain numbers so that `includes` accepts any status, not just these four.
 */
const VERDICTS: readonly number[] = [ACCEPTED, FAILED, LEFT, DOWNGRADED]

/** Counts only deliveries whose acceptance has ended with a verdict. */
const counts = ({ Status }: MaterialAcceptance) => VERDICTS.includes(Status)

const deliveries: ReportCountingRules<MaterialAcceptance> = {
  table: materialAcceptances,
  projectOf: ({ ProjectID }) => ProjectID,
  // A delivery belongs to the period in which it was accepted, whatever day it was planned for.
  timeOf: ({ AcceptanceTime }) => AcceptanceTime,
  counts,
}

interface Judged {
  delivery: Readonly<MaterialAcceptance>
  isLate: boolean
  hasPassed: boolean
}

/** A delivery is late if its acceptance ended later than the day after its planned arrival. */
function isLateDelivery({ PlanDate, AcceptanceTime }: MaterialAcceptance) {
  const planned = parseTime(PlanDate)
  // If arrival is planned for a Monday, acceptance on Tuesday at 23:59 is in time, and from
  // Wednesday 00:00 it is late. A delivery without a readable plan isn't late, nor is one without
  // a readable acceptance time, which counts as 0.
  return planned !== null && (parseTime(AcceptanceTime) ?? 0) >= startOfDay(planned, { days: 2 })
}

/**
 * A downgraded delivery has a verdict and so counts in the totals, but it hasn't passed.
 */
const judge = (delivery: Readonly<MaterialAcceptance>): Judged => ({
  delivery,
  isLate: isLateDelivery(delivery),
  hasPassed: delivery.Status === ACCEPTED,
})

export const deliveriesByProject = (call: ReportCall) =>
  groupBy(findReportedRecords(call, deliveries).map(judge), ({ delivery }) => delivery.ProjectID)

const passed = (rows: readonly Judged[]) => rows.filter(({ hasPassed }) => hasPassed).length

function deliveryCounts(rows: readonly Judged[]) {
  const { count, overdue } = punctualityCounts(rows)
  return {
    TotalCount: count,
    NotOverdueCount: count - overdue,
    OverdueCount: overdue,
    AcceptancePassCount: passed(rows),
  }
}

const BY_OWNER = 1

function placeCounts(rows: readonly Judged[]) {
  // Deliveries with this supply category are counted a second time under the `ProvidedBy` names.
  // They are also part of the general counts, so the two sets mustn't be added up.
  const supplied = deliveryCounts(rows.filter(({ delivery }) => delivery.SupplyCategoryType === BY_OWNER))
  return {
    ...deliveryCounts(rows),
    ProvidedByTotalCount: supplied.TotalCount,
    ProvidedByNotOverdueCount: supplied.NotOverdueCount,
    ProvidedByOverdueCount: supplied.OverdueCount,
    ProvidedByAcceptancePassCount: supplied.AcceptancePassCount,
  }
}

export const countDeliveryPunctuality = (call: ReportCall) =>
  punctualityCounts(recordsOfAllProjects(deliveriesByProject(call)))

export function deliveryCountsByPlace(call: ReportCall) {
  const all = deliveriesByProject(call)
  return createReportRowsByPlace(call, placeNamingFor(call), (own) => placeCounts(own(all)))
}

/**
 * `FAILED` and `DOWNGRADED` get other names here because the constants of the material status
 * above already use these.
 */
const {
  ARRIVED,
  FIRST_PASSED,
  PASSED,
  FAILED: REFUSED,
  FAILED_EXIT,
  EXIT_AGREED,
  DOWNGRADED: LOWERED,
} = MATERIAL_TRACK_TYPE
const DECISIONS: readonly number[] = [FIRST_PASSED, PASSED, REFUSED, FAILED_EXIT, EXIT_AGREED, LOWERED]

/**
 * The time from the last arrival of a delivery to the decision of the supervisor (`turn` 0) or the owner (1), in ms. An
 * empty list if there was no decision.
 */
function waitFor({ TrackList }: MaterialAcceptance, turn: number) {
  const steps = TrackList.map(({ TrackingModel: { MaterialAcceptanceType: kind, CreateTime } }) => ({
    kind,
    time: parseTime(CreateTime) ?? 0,
  }))
  // If a delivery arrived more than once, the last arrival counts, and decisions before it are
  // ignored. This relies on the order of `TrackList`, which isn't sorted here.
  const arrival = steps.findLastIndex(({ kind }) => kind === ARRIVED)
  // Both turns are measured from the arrival. With arrival at 8:00 and decisions at 10:00 and
  // 13:00, turn 0 gives 2 hours and turn 1 gives 5, not 3. Steps that aren't decisions don't take
  // up a turn.
  const step = steps.slice(arrival + 1).filter(({ kind }) => DECISIONS.includes(kind))[turn]
  return arrival >= 0 && step ? step.time - steps[arrival]!.time : []
}

/**
 * The position is the `turn`, and the name is the start of the delivery's fields, as in
 * `SupervisorID` and `ConstructionName`. Neither may change alone.
 */
const PARTIES = ['Supervisor', 'Construction'] as const

/**
 * The people who accept deliveries for the supervisor (`turn` 0) or the owner (1): how many deliveries each had, and
 * how many hours these waited on average.
 */
export function listMaterialAcceptorsWithWaitingTimes(call: ReportCall, turn: 0 | 1) {
  const party = PARTIES[turn]
  const own = recordsOfAllProjects(deliveriesByProject(call))
    .map(({ delivery }) => delivery)
    .filter((delivery) => hasPersonIdAndName(delivery[`${party}ID`], delivery[`${party}Name`]))
  return Array.from(
    groupBy(own, (delivery) => delivery[`${party}ID`]!),
    ([AcceptorID, rows]) => {
      // `flatMap` drops the empty lists of deliveries without a decision, so these don't lower the
      // average although `TotalCount` includes them. Waits of 2 and 5 hours and a third delivery
      // without a decision give 3.5 hours for 3 deliveries.
      const waits = rows.flatMap((row) => waitFor(row, turn))
      const average = waits.reduce((sum, wait) => sum + wait, 0) / (waits.length || 1)
      return {
        AcceptorID,
        Acceptor: rows[0]![`${party}Name`],
        TotalCount: rows.length,
        Hour: Math.round((average / HOUR) * 10) / 10,
      }
    },
  )
}

const classesOf = (rows: readonly Judged[]) =>
  Array.from(
    groupBy(rows, ({ delivery }) => delivery.MaterialTypeID),
    ([MaterialTypeID, own]) => ({
      MaterialTypeID,
      MaterialTypeName: own[0]!.delivery.MaterialTypeName,
      TotalCount: own.length,
      AcceptancePassCount: passed(own),
    }),
  )

export const deliveryCountsByMaterialType = (call: ReportCall) =>
  classesOf(recordsOfAllProjects(deliveriesByProject(call)))

const MAX_MATERIAL_TYPES = 10

/**
 * The sign turns the comparison round: with -1, a rate of 90 against 60 gives -30, so 90 comes
 * first.
 */
const ORDERS: Record<string, 1 | -1> = { 'PassRate asc': 1, 'PassRate desc': -1 }

/** The ten material types with the highest or lowest pass rates, as `OrderBy` demands. */
export function passRatesByMaterialType(call: ReportCall) {
  // A request without an order gets the highest rates first, and an unknown order is refused. The
  // list is cut after sorting, so the order also decides which types are shown.
  const sign = ORDERS[call.content?.OrderBy ?? 'PassRate desc'] ?? throwRefusal('不支持的排序方式')
  return deliveryCountsByMaterialType(call)
    .map(({ MaterialTypeName, TotalCount, AcceptancePassCount }) => ({
      MaterialTypeName,
      AcceptanceCount: TotalCount,
      PassRate: percentageOf(AcceptancePassCount, TotalCount),
    }))
    .sort((one, other) => sign * (one.PassRate - other.PassRate))
    .slice(0, MAX_MATERIAL_TYPES)
}

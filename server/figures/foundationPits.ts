/*
 * Counts foundation pits by their state, in total or by region, and lists them with their newest
 * observations. The other functions start from `findReportedPitsWithState`, which joins each pit
 * scheme with its observations and lets `findPitState` judge them. Nothing is stored: the state is
 * worked out anew for each report.
 */
import { groupBy } from '../../src/utils/lists'
import {
  createPitResponse,
  foundationPits,
  foundationPitSchemes,
  PIT_STATE,
  findPitState,
} from '../work/foundationPits'
import { regionFields, createReportRowsByPlace, type ReportCall, findReportedRecords } from './report'

/** The foundation pits of a report, each with its newest observation and the state found there. */
export function findReportedPitsWithState(call: ReportCall) {
  // Groups the observations once, so that the table isn't searched again for each pit. A pit
  // without observations is passed on with an empty list and stays in the result.
  const observations = groupBy(
    call.store.whole.table(foundationPits).all(),
    ({ FoundationPitSchemeID }) => FoundationPitSchemeID,
  )
  return findReportedRecords(call, { table: foundationPitSchemes, projectOf: ({ ProID }) => ProID }).map((scheme) => ({
    scheme,
    ...findPitState(scheme, observations.get(scheme.FoundationPitSchemeID) ?? []),
  }))
}

type Monitored = ReturnType<typeof findReportedPitsWithState>[number]

/**
 * `FCount` is independent of the other two: a pit that is normal now but had a warning earlier is
 * in both `CCount` and `FCount`. The three numbers therefore don't add up to the number of pits.
 */
function pitCounts(rows: readonly Monitored[]) {
  const count = (state: number) => rows.filter(({ ObservationState }) => ObservationState === state).length
  return {
    CCount: count(PIT_STATE.NORMAL),
    BCount: count(PIT_STATE.WARNING),
    FCount: rows.filter(({ IsHistoricalWarning }) => IsHistoricalWarning).length,
  }
}

export const countReportedPitsByState = (call: ReportCall) => pitCounts(findReportedPitsWithState(call))

export function pitCountsByRegion(call: ReportCall) {
  // Grouped by project although the rows are for regions, because `own` picks the records of a
  // place out of a map by project.
  const all = groupBy(findReportedPitsWithState(call), ({ scheme }) => scheme.ProID)
  // Only the two region fields get other names for this table; the counts pass through unchanged.
  return createReportRowsByPlace(call, regionFields, (own) => pitCounts(own(all))).map(
    ({ RegionOrgID, RegionOrgName, ...counts }) => ({
      ProjectRegionOrgID: RegionOrgID,
      ProjectRegionOrgName: RegionOrgName,
      ...counts,
    }),
  )
}

/** The foundation pits for the table of a report, the newest first. */
export const foundationPitRows = (call: ReportCall) =>
  findReportedPitsWithState(call)
    .sort((one, other) => other.scheme.CreateTime.localeCompare(one.scheme.CreateTime))
    .map(({ scheme: { FoundationPitSchemeID, ProjectName, MaxDepth }, ObservationState, IsHistoricalWarning }) => ({
      FoundationPitSchemeID,
      ProjectName,
      MaxDepth,
      ObservationState,
      IsHistoricalWarning,
    }))

/** The newest observation of each pit, unless the user may not open it. */
export const newestPitObservations = (call: ReportCall) =>
  findReportedPitsWithState(call).flatMap(({ newest }) =>
    newest && call.store.table(foundationPits).get(newest.FoundationPitID) ? createPitResponse(newest) : [],
  )

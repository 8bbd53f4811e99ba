/*
 * Counts accepted piles, how many were declared in time, and how far piling has come against the
 * drawings. pilesByProject judges each pile once, for the period and for the deadline, and the
 * reports group the results by region, parent project or diameter. declarationCounts looks only at
 * piles from the period, while progressCounts adds totals over all piles. The reports that return
 * rows sort them by AcountPercent, highest first.
 */
import { createHighestFirstComparer, roundedPercent } from '../../src/services/reports/statistics'
import { groupBy } from '../../src/utils/lists'
import { createPeriodFilter, parseTime } from '../action'
import type { Project } from '../company/records'
import { DAY } from '../times'
import { incContracts } from '../work/contracts'
import { findDeclarationsByPile, pileCounts, piles, type StoredPileCount, type StoredPile } from '../work/piles'
import {
  recordsOfAllProjects,
  type RecordsByProject,
  regionFields,
  createReportRowsByPlace,
  type ReportCall,
  reportedProjects,
  findReportedRecords,
} from './report'

const WEEK = 7 * DAY

interface Judged {
  pile: Readonly<StoredPile>
  /** Whether the pile was accepted in the period of the report. */
  isNew: boolean
  /** Undefined until the pile has been declared. */
  isDeclaredLate?: boolean
}

/** The piles of each project, also those from outside the period: the progress includes them. */
function pilesByProject(call: ReportCall): Map<string, Judged[]> {
  const isInPeriod = createPeriodFilter(call.content?.StartTime, call.content?.EndTime)
  const declarations = findDeclarationsByPile(call.store)
  const judged = findReportedRecords(call, { table: piles, projectOf: ({ ProjectID }) => ProjectID }).map((pile) => {
    // Without a declaration the spread below adds nothing, so isDeclaredLate stays undefined. With
    // one, the limit itself is still in time: for a pile applied for on 1 March at 08:00, a
    // declaration on 8 March at 08:00 is not late, but one a second later is.
    const declaration = declarations.get(pile.PilingAcceptanceID)
    return {
      pile,
      isNew: isInPeriod(pile.ApplyTime),
      ...(declaration && { isDeclaredLate: parseTime(declaration.ApplyTime)! > parseTime(pile.ApplyTime)! + WEEK }),
    }
  })
  return groupBy(judged, ({ pile }) => pile.ProjectID)
}

/** How many piles the drawings of each project show, with one record for each contract and diameter. */
function drawnByProject({ store: { whole } }: ReportCall): RecordsByProject<Readonly<StoredPileCount>> {
  // A drawn count names only its contract, so its project has to be found through the contract.
  // The result is not limited to the reported projects: callers pick theirs from it.
  const projectOf = new Map(
    whole
      .table(incContracts)
      .all()
      .map(({ IncContractID, ProID }) => [IncContractID, ProID]),
  )
  return groupBy(whole.table(pileCounts).all(), ({ IncContractID }) => projectOf.get(IncContractID) ?? '')
}

function declarationCounts(rows: readonly Judged[]) {
  const accepted = rows.filter(({ isNew }) => isNew)
  // The strict comparison leaves out undeclared piles, whose isDeclaredLate is undefined. With 10
  // accepted piles, 6 declared in time and 1 late, Sum is 10, Acount 6 and Bcount 1; the other 3
  // show only in Sum and so lower the percentage.
  const count = (late: boolean) => accepted.filter(({ isDeclaredLate }) => isDeclaredLate === late).length
  const Acount = count(false)
  return { Sum: accepted.length, Acount, AcountPercent: roundedPercent(Acount, accepted.length), Bcount: count(true) }
}

function progressCounts(rows: readonly Judged[], drawn: readonly Readonly<StoredPileCount>[]) {
  const ImgSum = drawn.reduce((sum, { ImgCount }) => sum + Number(ImgCount), 0)
  return {
    ...declarationCounts(rows),
    ImgSum,
    SumCountAll: rows.length,
    AllPercent: roundedPercent(rows.length, ImgSum),
  }
}

const byRate = createHighestFirstComparer('AcountPercent')

export const countPileDeclarations = (call: ReportCall) => declarationCounts(recordsOfAllProjects(pilesByProject(call)))

export function pilingCountsByRegion(call: ReportCall) {
  const all = pilesByProject(call)
  return createReportRowsByPlace(call, regionFields, (own) => declarationCounts(own(all))).sort(byRate)
}

const ofParent = ({ ParentProID, ParentProName }: Project) => ({
  ParentProjectID: ParentProID,
  ParentProjectName: ParentProName,
})

export function pilingCountsByParentProject(call: ReportCall) {
  // Both maps have project IDs as keys, so own can pick the same projects from each.
  const [all, drawn] = [pilesByProject(call), drawnByProject(call)]
  return createReportRowsByPlace(call, ofParent, (own) => progressCounts(own(all), own(drawn))).sort(byRate)
}

/** A row for each pile diameter that has been built or is shown in a drawing. */
export function pilingCountsByDiameter(call: ReportCall) {
  const drawn = drawnByProject(call)
  const drawnCounts = reportedProjects(call).flatMap(({ ProID }) => drawn.get(ProID) ?? [])
  const standing = groupBy(recordsOfAllProjects(pilesByProject(call)), ({ pile }) => pile.PilingRadiusID)
  const shown = groupBy(drawnCounts, ({ ParameterExtID }) => ParameterExtID)
  // Each ID comes from at least one of the two groups. If there are no drawn counts for it, there
  // is a standing pile, which is why rows[0] can be read for the names below.
  return Array.from(new Set([...shown.keys(), ...standing.keys()]), (id) => {
    const [rows, counts] = [standing.get(id) ?? [], shown.get(id) ?? []]
    return {
      PilingTypeName: counts[0]?.ItemName ?? rows[0]!.pile.PilingTypeName,
      PilingRadiusName: counts[0]?.ParameterExtName ?? rows[0]!.pile.PilingRadiusName,
      ...progressCounts(rows, counts),
    }
  }).sort(byRate)
}

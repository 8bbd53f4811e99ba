/*
 * Counts construction machines in use, their warnings and the problems found on equipment, as a
 * total or for each place of a report. Machines and problems are first grouped by project, and
 * `createReportRowsByPlace` then asks for the share of each place. The table has a column for each
 * kind of machine, so its reply also carries the list of kinds.
 */
import { distinct, groupBy } from '../../src/utils/lists'
import { Reply } from '../action'
import { checkProblems } from '../work/checkProblems'
import { EQUIPMENT_STATUS, findMachinesInUse } from '../work/constructionEquipment'
import { createProblemDeadlineChecks } from '../work/problemDeadlines'
import { markLateProblems, type CountedProblem } from './checkProblems'
import {
  recordsOfAllProjects,
  placeNamingFor,
  projectIdAndNameFields,
  createReportRowsByPlace,
  type ReportCall,
  reportedProjects,
  findReportedRecords,
} from './report'
import { PROBLEM_TYPE } from '../../src/services/checkProblems/actions'

type Machine = ReturnType<typeof findMachinesInUse>[number]

const hasWarning = ({ Status }: Machine) => Status === EQUIPMENT_STATUS.WARNING

function machinesByProject(call: ReportCall) {
  // Machines come from the whole store, so the projects of the report are what limits them.
  const places = new Set(reportedProjects(call).map(({ ProID }) => ProID))
  return groupBy(
    findMachinesInUse(call.store.whole).filter(({ ProjectID }) => places.has(ProjectID)),
    ({ ProjectID }) => ProjectID,
  )
}

export function countMachinesWithWarnings(call: ReportCall) {
  const machines = recordsOfAllProjects(machinesByProject(call))
  return { Count: machines.length, ERCount: machines.filter(hasWarning).length }
}

const problemsByProject = (call: ReportCall) =>
  groupBy(
    markLateProblems(
      call.store,
      findReportedRecords(call, {
        table: checkProblems,
        projectOf: ({ ProID }) => ProID,
        // Unlike the function of the same name in `./checkProblems`, this one keeps only equipment
        // problems.
        counts: ({ ProblemType }) => ProblemType === PROBLEM_TYPE.EQUIPMENT,
      }),
    ),
    ({ problem }) => problem.ProID,
  )

/** A kind of machine, which has a column of its own in the table. */
type Kind = Pick<Machine, 'ParameterExtID' | 'ParameterExtName'>

/**
 * The ID with underscores is the column name: `a1-b2` becomes `a1_b2`. `Callback` holds the
 * unchanged IDs, so a reader must make the same replacement to find a column.
 */
const fieldOf = ({ ParameterExtID }: Kind) => ParameterExtID.replaceAll('-', '_')

export function equipmentCountsByPlace(call: ReportCall): Reply {
  const [machines, problems] = [machinesByProject(call), problemsByProject(call)]
  const { isUnrectified } = createProblemDeadlineChecks(call.store)
  // Collected over all places before any row is built, so that every row has the same columns.
  const kinds: Kind[] = distinct(recordsOfAllProjects(machines), 'ParameterExtID').map(
    ({ ParameterExtID, ParameterExtName }) => ({
      ParameterExtID,
      ParameterExtName,
    }),
  )
  // A problem that is late but already rectified is in neither `OnTimeCount` nor `ExpectCount`. Of
  // 5 problems with 2 in time and 1 of the 3 late ones unrectified, these are 2 and 1.
  const countsOf = (own: Machine[], problems: CountedProblem[]) => {
    // The columns of the kinds count machines with warnings, not all machines, so they add up to
    // `ERCount`. A kind without a warning here shows 0.
    const warnings = groupBy(own.filter(hasWarning), fieldOf)
    return {
      EMCount: own.length,
      ERCount: own.filter(hasWarning).length,
      ProblemCount: problems.length,
      OnTimeCount: problems.filter(({ isLate }) => !isLate).length,
      ExpectCount: problems.filter(({ isLate, problem }) => isLate && isUnrectified(problem)).length,
      ...Object.fromEntries(kinds.map((kind) => [fieldOf(kind), warnings.get(fieldOf(kind))?.length ?? 0])),
    }
  }
  const PostContent = createReportRowsByPlace(call, placeNamingFor(call, projectIdAndNameFields), (own) =>
    countsOf(own(machines), own(problems)),
  )
  return new Reply({ PostContent, Callback: kinds })
}

import { groupBy } from '../../src/utils/lists'
import { throwRefusal, type SignedCall } from '../action'
import type { Project } from '../company/records'
import { regionFields, createReportRowsByPlace, type ReportCall, reportedProjects } from '../figures/report'
import { defineTable } from '../store/table'
import { DAY, parseTime } from '../times'

/**
 * The workers of a trade who came from one firm on a day. The gates of the sites report these figures, not the
 * application.
 */
export interface WorkerArrival {
  ArrivalID: string
  ProjectID: string
  /** Days since 1970, modulo 2. There are figures for two days, which alternate so that every date has some. */
  Day: 0 | 1
  WorkTypeID: string
  WorkTypeName: string
  ObjIndex: number
  SubordinateUnitsID: string
  ShortName: string
  /** Planned workers of the whole trade, not only of this firm. */
  PlansCount: number
  TrueCount: number
}

export const workerArrivals = defineTable<WorkerArrival>('arrival', 'ArrivalID', { project: 'ProjectID' })

export interface ArrivalFilter {
  Date: string
  RegionOrgID?: string | null
  ProjectID?: string | null
}

const dayOf = (date: string) => (Math.round((parseTime(date) ?? throwRefusal('日期格式不正确')) / DAY) % 2) as 0 | 1

/** Counts the plan of a trade once, since it is repeated in the row of each firm. */
function counts(rows: readonly WorkerArrival[]) {
  const trades = groupBy(rows, ({ ProjectID, WorkTypeID }) => `${ProjectID} ${WorkTypeID}`)
  return {
    PlansCount: Array.from(trades.values(), ([first]) => first!.PlansCount).reduce((sum, count) => sum + count, 0),
    TrueCount: rows.reduce((sum, { TrueCount }) => sum + TrueCount, 0),
  }
}

const ofProject = ({
  ProID: ProjectID,
  ProName: ProjectName,
  ParentProID: ParentProjectID,
  ParentProName: ParentProjectName,
}: Project) => ({ ProjectID, ProjectName, ParentProjectID, ParentProjectName })

/**
 * With a project: one row for each trade and firm. With a region: one for each of its projects. Otherwise one for each
 * region.
 */
export function countWorkerArrivals(call: SignedCall<ArrivalFilter>) {
  const { Date, RegionOrgID, ProjectID } = call.content
  const report: ReportCall = { ...call, content: { RegionOrgID, ProjectID } }
  const all = groupBy(call.store.whole.table(workerArrivals).where({ Day: dayOf(Date) }), (row) => row.ProjectID)
  if (!ProjectID)
    return createReportRowsByPlace<object, object>(report, RegionOrgID ? ofProject : regionFields, (own) =>
      counts(own(all)),
    )
  return reportedProjects(report)
    .flatMap(({ ProID }) => all.get(ProID) ?? [])
    .map(({ WorkTypeID, WorkTypeName, ObjIndex, SubordinateUnitsID, ShortName, PlansCount, TrueCount }) => ({
      WorkTypeID,
      WorkTypeName,
      ObjIndex,
      SubordinateUnitsID,
      ShortName,
      PlansCount,
      TrueCount,
    }))
}

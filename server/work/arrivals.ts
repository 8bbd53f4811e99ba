import { groupBy } from '../../src/utils/lists'
import { refuse, type SignedCall } from '../action'
import type { Project } from '../company/records'
import { ofRegion, placeRows, type ReportCall, reportedProjects } from '../figures/report'
import { defineTable } from '../store/table'
import { readTime } from '../times'

/** Who of a trade came from one unit. Nothing in the application writes it: the gates of the sites do. */
export interface Arrival {
  ArrivalID: string
  ProjectID: string
  /** Of every other day, so that today's people are tomorrow those of yesterday. */
  Day: 0 | 1
  WorkTypeID: string
  WorkTypeName: string
  ObjIndex: number
  SubordinateUnitsID: string
  ShortName: string
  /** Of the whole trade. */
  PlansCount: number
  TrueCount: number
}

export const arrivals = defineTable<Arrival>('arrival', 'ArrivalID', { project: 'ProjectID' })

export interface ArrivalWish {
  Date: string
  RegionOrgID?: string | null
  ProjectID?: string | null
}

const DAY = 24 * 60 * 60 * 1000

const dayOf = (date: string) => (Math.round((readTime(date) ?? refuse('日期格式不正确')) / DAY) % 2) as 0 | 1

/** A trade's plan counts once, however many units its people come from. */
function counts(rows: readonly Arrival[]) {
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

/** By unit for one project, by project for a region, else by region. */
export function arrivalRows(call: SignedCall<ArrivalWish>) {
  const { Date, RegionOrgID, ProjectID } = call.content
  const report: ReportCall = { ...call, content: { RegionOrgID, ProjectID } }
  const all = groupBy(call.store.whole.table(arrivals).where({ Day: dayOf(Date) }), (row) => row.ProjectID)
  if (!ProjectID)
    return placeRows<object, object>(report, RegionOrgID ? ofProject : ofRegion, (own) => counts(own(all)))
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

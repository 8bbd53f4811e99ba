import { MATERIAL_STATUS } from '../../src/services/materialAcceptance/rules'
import { groupBy } from '../../src/utils/lists'
import { readTime } from '../action'
import type { Store } from '../store/store'
import { startOfDay } from '../times'
import { type MaterialAcceptance, materialAcceptances } from '../work/materialAcceptances'
import { type Counting, isLate, punctuality, type ReportCall, reportedRows, shareOf } from './report'

const { ACCEPTED, FAILED, LEFT, DOWNGRADED } = MATERIAL_STATUS
const VERDICTS: readonly number[] = [ACCEPTED, FAILED, LEFT, DOWNGRADED]

/** A delivery counts once somebody has decided on it. */
const counts = ({ Status }: MaterialAcceptance) => VERDICTS.includes(Status)

const deliveries: Counting<MaterialAcceptance> = {
  table: materialAcceptances, projectOf: ({ ProjectID }) => ProjectID, timeOf: ({ AcceptanceTime }) => AcceptanceTime, counts,
}

/** The day after the planned arrival is the last on which it is in time. */
function isLateDelivery({ PlanDate, AcceptanceTime }: MaterialAcceptance) {
  const planned = readTime(PlanDate)
  return planned !== null && isLate(startOfDay(planned, { days: 2 }) - 1, readTime(AcceptanceTime))
}

export const materialFigures = (call: ReportCall) => punctuality(reportedRows(call, deliveries), isLateDelivery)

const MOST = 10

/** The classes of material that a project has got, by how much of them has passed. */
export function materialClasses(store: Store, ProjectID: string, isRising: boolean) {
  const rows = store.table(materialAcceptances).where({ ProjectID }).filter(counts)
  const classes = [...groupBy(rows, ({ MaterialTypeID }) => MaterialTypeID).values()].map(batches => ({
    MaterialTypeName: batches[0]!.MaterialTypeName, AcceptanceCount: batches.length,
    PassRate: shareOf(batches.filter(({ Status }) => Status === ACCEPTED).length, batches.length),
  }))
  return classes.sort((one, other) => (isRising ? 1 : -1) * (one.PassRate - other.PassRate)).slice(0, MOST)
}

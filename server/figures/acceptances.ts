import { ACCEPTANCE_STATUS } from '../../src/services/processAcceptance/rules'
import { groupBy } from '../../src/utils/lists'
import { buildings } from '../company/records'
import { processItems } from '../dictionaries/records'
import type { Store } from '../store/store'
import { latenessIn, type ProcessAcceptance, processAcceptances } from '../work/processAcceptances'
import { type Counting, punctuality, type ReportCall, reportedRows, shareOf } from './report'

const counts = ({ ProcessAcceptanceModel }: ProcessAcceptance) => ProcessAcceptanceModel.Status !== ACCEPTANCE_STATUS.VOID

const acceptances: Counting<ProcessAcceptance> = {
  table: processAcceptances, projectOf: ({ ProID }) => ProID, counts,
  timeOf: ({ ProcessAcceptanceModel }) => ProcessAcceptanceModel.CreateTime,
}

export function acceptanceFigures(call: ReportCall) {
  const isLate = latenessIn(call.store)
  return punctuality(reportedRows(call, acceptances), ({ ProcessAcceptanceModel }) => isLate(ProcessAcceptanceModel))
}

interface Place {
  ProID: string
  ContractRangeID: string
}

/** How often each process item was accepted in time in a section, in percent. */
export function timelyRates(store: Store, { ProID, ContractRangeID }: Place) {
  const own = new Set(store.table(buildings).where({ PrimaryContractRangeID: ContractRangeID }).map(({ BuildingID }) => BuildingID))
  const isLate = latenessIn(store)
  const models = store.table(processAcceptances).where({ ProID })
    .filter(row => counts(row) && row.ProcessAcceptanceSiteList.some(({ BuildingID }) => own.has(BuildingID ?? '')))
    .map(({ ProcessAcceptanceModel }) => ProcessAcceptanceModel)
  const ofItem = groupBy(models, model => model.ProcessAcceptanceItemID)
  return store.table(processItems).all().flatMap(({ ProcessAcceptanceItemID, ProcessAcceptanceItemName: Name }) => {
    const rows = ofItem.get(ProcessAcceptanceItemID)
    return rows ? { Name, CCount: shareOf(rows.length - rows.filter(isLate).length, rows.length) } : []
  })
}

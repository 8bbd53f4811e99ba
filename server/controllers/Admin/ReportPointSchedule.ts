import { randomUUID } from 'node:crypto'
import { action, slashTime } from '../../action'
import { once } from '../../company/receipts'
import { type ProgressReport, progressReports } from '../../work/imageProgress'

export const Create = action<(ProgressReport & { saveLocalTime?: string })[]>(call => {
  const table = call.store.table(progressReports)
  for (const { saveLocalTime, ...report } of call.content) {
    once(call, 'progress report', saveLocalTime, () => table.put({
      ...report, ReportPointScheduleID: randomUUID(), CreaterName: call.asker.account.UserName, CreateTime: slashTime(),
    }).ReportPointScheduleID, id => { table.update(id, report) })
  }
})

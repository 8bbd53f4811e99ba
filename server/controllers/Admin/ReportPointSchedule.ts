import { randomUUID } from 'node:crypto'
import { action, slashTime } from '../../action'
import { once } from '../../company/receipts'
import { type ProgressReport, progressReports } from '../../work/imageProgress'

export const Create = action<(ProgressReport & { saveLocalTime?: string })[]>(call => {
  for (const { saveLocalTime, ...report } of call.content) {
    once(call, 'progress report', saveLocalTime, () => call.store.table(progressReports).put({
      ...report, ReportPointScheduleID: randomUUID(), CreaterName: call.asker.account.UserName, CreateTime: slashTime(),
    }).ReportPointScheduleID)
  }
})

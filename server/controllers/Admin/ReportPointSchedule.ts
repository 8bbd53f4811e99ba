import type { ProgressReportFilter } from '../../../src/services/imageProgress'
import type { SentProgressReport } from '../../../src/services/imageProgress/records'
import { action, createPagedResult } from '../../action'
import { findProgressReports, createListedProgressReport, saveProgressReport } from '../../work/imageProgress'

export const Create = action<SentProgressReport[]>((call) => {
  for (const [place, sent] of call.content.entries()) saveProgressReport(call, sent, place)
})

export const GetPage = action<ProgressReportFilter | null>((call) => {
  const answer = createPagedResult(findProgressReports(call, call.content), call.page)
  return { ...answer, Items: answer.Items.map(createListedProgressReport) }
})

import { type Page, paged } from '@/app/request/actions'
import { dayText } from '@/utils'
import { withPlaces } from './places'
import type { EvaluatedBatch } from './records'

const batchPage = paged<string, EvaluatedBatch>('ZEBGetInspectionBatchPage')

function shown({ EvaluationTime, Result, ...batch }: EvaluatedBatch) {
  return { ...batch, EvaluationTime: dayText(EvaluationTime), Result: String(Result ?? '').split('|') }
}
export type ShownEvaluation = ReturnType<typeof shown> & { place: number }

/** Loads the evaluations of a project by outside inspectors. */
export async function ZEBGetInspectionBatchPage(ProID: string, page: Page) {
  const answer = await batchPage(ProID, page)
  return { ...answer, Items: withPlaces(answer.Items.map(shown), page) }
}

/*
 * Loads one page of evaluations, prepares each row for display and numbers the rows across pages.
 */
import { type PagingFields, pagedAction } from '@/app/request/actions'
import { dayText } from '@/utils'
import { withListIndexes } from './places'
import type { EvaluatedBatch } from './records'

const batchPage = pagedAction<string, EvaluatedBatch>('ZEBGetInspectionBatchPage')

/**
 * A `Result` of "a|b" becomes two parts; null becomes one empty part, not an empty list.
 */
function shown({ EvaluationTime, Result, ...batch }: EvaluatedBatch) {
  return { ...batch, EvaluationTime: dayText(EvaluationTime), Result: String(Result ?? '').split('|') }
}
export type ShownEvaluation = ReturnType<typeof shown> & { place: number }

/** Loads the evaluations of a project by outside inspectors. */
export async function ZEBGetInspectionBatchPage(ProID: string, page: PagingFields) {
  const answer = await batchPage(ProID, page)
  return { ...answer, Items: withListIndexes(answer.Items.map(shown), page) }
}

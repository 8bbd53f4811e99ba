import { action, paged } from '../../action'
import { needProject } from '../../company/access'
import { filtered, without } from '../../company/lists'
import { evaluatedBatches } from '../../work/evaluatedBatches'

const RIGHT = '800150'

/** Of the project whose id the request holds, the newest first. */
export const GetInspectionBatchPage = action<string>((call) => {
  call.asker.need(RIGHT)
  const { ProID } = needProject(call, call.content)
  const batches = filtered(call.store.table(evaluatedBatches).where({ ProID }), { OrderBy: 'EvaluationTime desc' })
  const { Items, ...place } = paged(batches, call.page)
  return { ...place, Items: Items.map((batch) => without(batch, 'ProID')) }
})

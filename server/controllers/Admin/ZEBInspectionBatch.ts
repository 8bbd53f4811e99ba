import { action, createPagedResult } from '../../action'
import { requireProject } from '../../company/access'
import { filterRows, omitFields } from '../../company/lists'
import { evaluatedBatches } from '../../work/evaluatedBatches'

const RIGHT = '800150'

/** The evaluations of a project, newest first. The content is the id of the project. */
export const GetInspectionBatchPage = action<string>((call) => {
  call.asker.requireRight(RIGHT)
  const { ProID } = requireProject(call, call.content)
  const batches = filterRows(call.store.table(evaluatedBatches).where({ ProID }), { OrderBy: 'EvaluationTime desc' })
  const { Items, ...place } = createPagedResult(batches, call.page)
  return { ...place, Items: Items.map((batch) => omitFields(batch, 'ProID')) }
})

import { randomUUID } from 'node:crypto'
import type { CheckBatch } from '../../../src/services/checkProblems/records'
import { action, timeWithDashes, throwRefusal, type SignedCall, State } from '../../action'
import { projectChangesAction } from '../../company/changes'
import { pickFields } from '../../company/lists'
import { performOnce } from '../../company/receipts'
import { checkBatches } from '../../work/checkProblems'

export const right = '800102'

export const SynchronizeCheckBatchList = projectChangesAction(checkBatches, 'ProID')

/** Picks the fields that users may set. The server sets all others. */
const fieldsOf = (sent: CheckBatch) =>
  pickFields(
    sent,
    'CheckBatchName',
    'ProID',
    'ProName',
    'PrimaryContractRangeID',
    'PrimaryContractRangeName',
    'PrincipalID',
    'PrincipalName',
    'CheckAccountStr',
    'CheckAccountNameStr',
    'RectificationDayCount',
    'CcAccountStr',
    'CcAccountNameStr',
  )

export const Create = action<CheckBatch>((call) => {
  const table = call.store.table(checkBatches)
  const fields = fieldsOf(call.content)
  const make = () =>
    table.put({ ...fields, CheckBatchID: randomUUID(), CreateTime: timeWithDashes(), IsClosed: false }).CheckBatchID
  return table.get(
    performOnce(call, 'check batch', make, {
      describeLaterStep: (id, hasChanged) => hasChanged && table.get(id)?.IsClosed && '该批次已关闭',
      correct: (id) => void table.update(id, fields),
    }),
  )
})

/** Returns the batch. Refuses the request if the batch is closed or the user isn't its principal. */
function ownBatch({ store, asker }: SignedCall, id: string): CheckBatch {
  const batch = store.table(checkBatches).get(id)
  if (!batch || batch.IsClosed) throwRefusal('该批次已关闭', State.alreadyHandled)
  if (batch.PrincipalID !== asker.account.ID) throwRefusal('只有负责人可以修改检查批次')
  return batch
}

export const Update = action<CheckBatch>((call) =>
  call.store.table(checkBatches).update(ownBatch(call, call.content.CheckBatchID).CheckBatchID, fieldsOf(call.content)),
)

export const Close = action<string>((call) => {
  call.store.table(checkBatches).update(ownBatch(call, call.content).CheckBatchID, { IsClosed: true })
})

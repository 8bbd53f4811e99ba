import type { FillRow } from '../../../../src/services/informationCollection/records'
import { action } from '../../../action'
import { performOnce } from '../../../company/receipts'
import {
  requireAssignedCollectionTask,
  recallUnitAnswers,
  readSavedUnitAnswers,
  submitUnitAnswers,
} from '../../../work/informationCollection'

export const right = '800148'

/** Returns only the user's own answers. */
export const GetList = action<{ InfoGetTaskID: string; IsDeleted?: number }>(({ content, store, asker }) => {
  const { InfoGetTaskID, IsDeleted } = content
  const rows = readSavedUnitAnswers(store, asker, InfoGetTaskID)
  return IsDeleted === undefined
    ? rows
    : rows.filter(({ InfoGetFillModel }) => InfoGetFillModel.IsDeleted === IsDeleted)
})

export const Save = action<FillRow[]>(({ content, store, asker, resendKey }) =>
  submitUnitAnswers(store, asker, content, String(resendKey ?? '')),
)

export const Cancel = action<string>((call) =>
  performOnce(call, `recall ${call.content}`, () => recallUnitAnswers(call.store, call.asker, call.content)),
)

export const VerificationFill = action<string>(
  ({ content, store, asker }) => requireAssignedCollectionTask(store, asker, content).filler.SubmitResult === 1,
)

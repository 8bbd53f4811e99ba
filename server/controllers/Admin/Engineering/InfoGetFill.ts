import type { FillRow } from '../../../../src/services/informationCollection/records'
import { action } from '../../../action'
import {
  requireAssignedTask,
  recallUnitAnswers,
  readSavedAnswers,
  submitUnitAnswers,
} from '../../../work/informationCollection'

export const right = '800148'

/** Returns only the user's own answers. */
export const GetList = action<{ InfoGetTaskID: string; IsDeleted?: number }>(({ content, store, asker }) => {
  const { InfoGetTaskID, IsDeleted } = content
  const rows = readSavedAnswers(store, asker, InfoGetTaskID)
  return IsDeleted === undefined
    ? rows
    : rows.filter(({ InfoGetFillModel }) => InfoGetFillModel.IsDeleted === IsDeleted)
})

export const Save = action<FillRow[]>(({ content, store, asker, resendKey }) =>
  submitUnitAnswers(store, asker, content, String(resendKey ?? '')),
)

export const Cancel = action<string>(({ content, store, asker }) => recallUnitAnswers(store, asker, content))

export const VerificationFill = action<string>(
  ({ content, store, asker }) => requireAssignedTask(store, asker, content).filler.SubmitResult === 1,
)

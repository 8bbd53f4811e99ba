import type { FillRow } from '../../../../src/services/informationCollection/records'
import { action } from '../../../action'
import { ownPart, recall, savedRows, submit } from '../../../work/informationCollection'

export const right = '800148'

/** Everybody reads his own alone. */
export const GetList = action<{ InfoGetTaskID: string; IsDeleted?: number }>(({ content, store, asker }) => {
  const { InfoGetTaskID, IsDeleted } = content
  const rows = savedRows(store, asker, InfoGetTaskID)
  return IsDeleted === undefined
    ? rows
    : rows.filter(({ InfoGetFillModel }) => InfoGetFillModel.IsDeleted === IsDeleted)
})

export const Save = action<FillRow[]>(({ content, store, asker, resendKey: key }) =>
  submit(store, asker, content, String(key ?? '')),
)

export const Cancel = action<string>(({ content, store, asker }) => recall(store, asker, content))

export const VerificationFill = action<string>(
  ({ content, store, asker }) => ownPart(store, asker, content).filler.SubmitResult === 1,
)

import type { Edited } from '../../src/services/edits'
import { dashTime, type SignedCall } from '../action'

/** What a record says of its last change. */
export const editNow = ({ asker }: SignedCall): Required<Edited> => ({
  UpdateName: asker.account.UserName,
  UpdateTime: dashTime(),
})

/** Who else has changed it since its author sent it, in a few words. */
export const editedByOther = ({ asker }: SignedCall, { UpdateName, UpdateTime }: Edited) =>
  UpdateName && UpdateName !== asker.account.UserName && `${UpdateName}已于${UpdateTime?.slice(5, 16) ?? ''}修改`

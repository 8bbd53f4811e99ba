import type { Edited } from '../../src/services/edits'
import { dashTime, type SignedCall } from '../action'

/** The fields that name the user and the current time as a record's last change. */
export const editNow = ({ asker }: SignedCall): Required<Edited> => ({
  UpdateName: asker.account.UserName,
  UpdateTime: dashTime(),
})

/** "周敏已于03-01 08:00修改" if another user has changed the record last; otherwise falsy. */
export const editedByOther = ({ asker }: SignedCall, { UpdateName, UpdateTime }: Edited) =>
  UpdateName && UpdateName !== asker.account.UserName && `${UpdateName}已于${UpdateTime?.slice(5, 16) ?? ''}修改`

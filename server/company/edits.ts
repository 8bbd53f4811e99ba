import type { LastEditFields } from '../../src/services/edits'
import { timeWithDashes, type SignedCall } from '../action'

/** The fields that name the user and the current time as a record's last change. */
export const currentEditFields = ({ asker }: SignedCall): Required<LastEditFields> => ({
  UpdateName: asker.account.UserName,
  UpdateTime: timeWithDashes(),
})

/** "周敏已于03-01 08:00修改" if another user has changed the record last; otherwise falsy. */
export const describeForeignEdit = ({ asker }: SignedCall, { UpdateName, UpdateTime }: LastEditFields) =>
  UpdateName && UpdateName !== asker.account.UserName && `${UpdateName}已于${UpdateTime?.slice(5, 16) ?? ''}修改`

import type { Edited } from '../../src/services/edits'
import { dashTime, type SignedCall } from '../action'

/** What a record says of its last change. */
export const editNow = ({ asker }: SignedCall): Required<Edited> =>
  ({ UpdateName: asker.account.UserName, UpdateTime: dashTime() })

import { action, refuse } from '../../action'
import { rooms } from '../../company/records'

export const Get = action<string | { RoomID: string }>(
  ({ content, store }) =>
    store.table(rooms).get(typeof content === 'string' ? content : content.RoomID) ?? refuse('房间不存在'),
)

import { action, throwRefusal } from '../../action'
import { rooms } from '../../company/records'

export const Get = action<string | { RoomID: string }>(
  ({ content, store }) =>
    store.table(rooms).get(typeof content === 'string' ? content : content.RoomID) ?? throwRefusal('房间不存在'),
)

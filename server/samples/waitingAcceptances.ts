import type { Store } from '../store/store'
import { addWaiting } from './parts/waiting'

export function fill(store: Store): void {
  const work = { module: 2, code: 5, title: '工序待验收' } as const
  addWaiting(store, { ...work, text: '5#楼 6层 剪力墙钢筋绑扎', next: ['13800000001', '13800000002'], hours: 3 })
  addWaiting(store, { ...work, text: '6#楼 3层 卫生间防水第二遍', next: ['13800000002'], hours: 6 })
}

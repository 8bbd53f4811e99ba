import type { Store } from '../store/store'
import { addWaiting } from './parts/waiting'

export function fill(store: Store): void {
  addWaiting(store, {
    module: 18, code: 19, title: '设计巡检问题待处理', text: '样板房 玄关柜与开关面板冲突', next: ['13800000005', '13800000006'],
    hours: 18,
  })
}

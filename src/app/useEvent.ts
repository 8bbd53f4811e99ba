import { onScopeDispose } from 'vue'
import { type EventName, EventUtil, type Listener } from './events'

/** Listens for as long as the page, or its part, stands. */
export function useEvent<Data>(name: EventName, listener: Listener<Data>, first = false): void {
  EventUtil.on(name, listener, first)
  onScopeDispose(() => EventUtil.off(name, listener))
}

import { onScopeDispose, type Ref, ref } from 'vue'
import { EventUtil } from '@/app/events'

/** Whether the phone has a network, as a value that follows it. */
export function useOnline(): Readonly<Ref<boolean>> {
  const read = () => EventUtil.NETWORK.NOW !== EventUtil.NETWORK.OFFLINE
  const online = ref(read())
  const follow = () => { online.value = read() }
  EventUtil.on(EventUtil.ENUMS.NET_CHANGE, follow)
  onScopeDispose(() => EventUtil.off(EventUtil.ENUMS.NET_CHANGE, follow))
  return online
}

/** Goes before a request that nobody asked for: without a network the user would be told that it failed. */
export function needNetwork() {
  if (EventUtil.NETWORK.NOW === EventUtil.NETWORK.OFFLINE) throw new Error('no network')
}

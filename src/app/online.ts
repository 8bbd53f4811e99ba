import { type Ref, ref, watch } from 'vue'
import { shell } from '@shell'
import { EventUtil, useEvent } from '@/app/events'

export const isOffline = () => EventUtil.NETWORK.NOW === EventUtil.NETWORK.OFFLINE

/** Whether the phone has a network, as a value that follows it. */
export function useOnline(): Readonly<Ref<boolean>> {
  const online = ref(!isOffline())
  const follow = () => {
    online.value = !isOffline()
  }
  useEvent(EventUtil.ENUMS.NET_CHANGE, follow)
  return online
}

/**
 * Whether the page of a tab has reason to load. It stands before anybody has opened it: without a network it waits for
 * that, and complains of nothing over the tab in front.
 */
export function useTabStart(): Readonly<Ref<boolean>> {
  const online = useOnline()
  const view = shell.views.current()
  // On a slow phone its tab may be tapped before the page stands.
  const hasBegun = ref(online.value || view.visible)
  const begin = () => {
    hasBegun.value = true
  }
  view.on('show', begin)
  watch(online, begin, { once: true })
  return hasBegun
}

/** Whether an action has to wait for a network. The user is told so. */
export function tellOffline(): boolean {
  if (isOffline()) shell.toast('当前无可用网络')
  return isOffline()
}

/** Goes before a request that nobody asked for: without a network the user would be told that it failed. */
export function needNetwork() {
  if (isOffline()) throw new Error('no network')
}

/** The same for what the user has asked for: he is told why nothing comes. */
export function needNetworkAloud() {
  tellOffline()
  needNetwork()
}

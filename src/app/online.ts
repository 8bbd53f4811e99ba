import { onScopeDispose, type Ref, ref, watch } from 'vue'
import { shell } from '@shell'
import { EventUtil, useEvent } from '@/app/events'
import { startWithoutWaitingLayer } from '@/native/waiting'

export const isOffline = () => EventUtil.NETWORK.NOW === EventUtil.NETWORK.OFFLINE

/** Whether the phone has a network; the value follows the connection. */
export function useOnline(): Readonly<Ref<boolean>> {
  const online = ref(!isOffline())
  const follow = () => {
    online.value = !isOffline()
  }
  useEvent(EventUtil.ENUMS.NET_CHANGE, follow)
  return online
}

/**
 * Calls `read` when the phone has a network again, so that the page can load what it couldn't load before. If another
 * page covers this one, waits until that page has closed.
 */
export function useReconnection(read: () => void) {
  let isDue = false
  function readIfDue() {
    if (!isDue || isOffline() || shell.views.current().covered) return
    isDue = false
    startWithoutWaitingLayer(read)
  }
  watch(useOnline(), (online) => {
    isDue ||= online
    readIfDue()
  })
  // The phone gives a page the focus when the one above it closes.
  addEventListener('focus', readIfDue)
  onScopeDispose(() => removeEventListener('focus', readIfDue))
}

/**
 * Whether the page of a tab may load its data. Offline, it waits until the user opens the tab or a network comes: an
 * error message would cover the visible tab.
 */
export function useTabMayLoad(): Readonly<Ref<boolean>> {
  const online = useOnline()
  const view = shell.views.current()
  // Begins at once in an open tab: on a slow phone the user may open it before its page has loaded.
  const hasBegun = ref(online.value || view.visible)
  const begin = () => {
    hasBegun.value = true
  }
  view.on('show', begin)
  watch(online, begin, { once: true })
  return hasBegun
}

/** Whether the phone is offline. If so, a toast tells the user. */
export function warnIfOffline(): boolean {
  if (isOffline()) shell.toast('当前无可用网络')
  return isOffline()
}

/**
 * Throws when the phone is offline. For requests in the background: the request layer would show the user their
 * failure.
 */
export function throwIfOffline() {
  if (isOffline()) throw new Error('no network')
}

/** Shows a toast and throws when the phone is offline. For requests that the user has started. */
export function warnAndThrowIfOffline() {
  warnIfOffline()
  throwIfOffline()
}

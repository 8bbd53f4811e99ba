import { onScopeDispose } from 'vue'
import { type ConnectionType, type Json, shell } from '@shell'
import { Utils } from '@/utils'

export type EventName = string | number

export class EventRecord {
  __isStopPropagation = false
  __isPreventDefault = false
  __instead?: () => void

  /** Skips the remaining listeners, but not the default handler. */
  stopPropagation() {
    this.__isStopPropagation = true
  }

  preventDefault() {
    this.__isPreventDefault = true
  }

  /** Runs `handler` instead of the default handler, unless a listener calls `preventDefault`. */
  replaceDefault(handler: () => void) {
    this.__instead = handler
  }
}

/** Receives its own copy of the event's data, or `{}` if the event has none. */
export type Listener<Data> = (event: EventRecord, data: Data) => void | Promise<void>

interface Registration {
  listeners: Listener<never>[]
  defaultHandler?: Listener<never>
}

export type NetworkState = '0' | '1' | '2'

const ENUMS = {
  BACK_BUTTON: 0,
  CHILDREN_CLOSE: 1,
  MENU_BUTTON: 2,
  PEOPLE_SUBMIT: 3,
  REFRESH_LIST: 4,
  NET_CHANGE: 5,
  FOOTER_NAV: 6,
  CHECK_UPLOADED: 7,
  MESSAGE_CHANGE: 8,
  OTHER_BUTTON: '_other_button_',
} as const

interface Network {
  readonly OFFLINE: '0'
  readonly WIFI: '1'
  readonly CELLULAR: '2'
  NOW: NetworkState
  /** The state at the last `NET_CHANGE`. */
  _nowStatus?: NetworkState
}

const NETWORK: Network = { OFFLINE: '0', WIFI: '1', CELLULAR: '2', NOW: '0' }

/** Its keys are event names as text, so that 4 and "4" are the same event. */
const registry = new Map<string, Registration>()

function registrationOf(name: EventName): Registration {
  const key = String(name)
  const registration = registry.get(key) ?? { listeners: [] }
  registry.set(key, registration)
  return registration
}

function on<Data>(name: EventName, listener: Listener<Data>, first = false): true {
  const { listeners } = registrationOf(name)
  if (first) listeners.unshift(listener)
  else listeners.push(listener)
  return true
}

/** Without `listener`, removes all listeners of the event and its default handler. */
function off<Data>(name: EventName, listener?: Listener<Data>): boolean {
  const registration = registry.get(String(name))
  if (!registration) return false
  if (!listener) {
    registry.set(String(name), { listeners: [] })
    return true
  }
  const place = registration.listeners.indexOf(listener)
  if (place >= 0) registration.listeners.splice(place, 1)
  return place >= 0
}

/** `handler` runs after the listeners, unless one of them prevents or replaces it. */
function setDefaultHandler<Data>(name: EventName, handler: Listener<Data>): true {
  registrationOf(name).defaultHandler = handler
  return true
}

/**
 * Raises the event in this web view. With `broadcast` raises it again in all open web views, this one included. Does
 * nothing if this view has never registered a listener or default handler for the event.
 */
function trigger(name: EventName, data?: unknown, broadcast = false) {
  const registration = registry.get(String(name))
  if (!registration) return
  const event = new EventRecord()
  const call = (listener: Listener<never>) => void listener(event, Utils.objectCopy(data ?? {}) as never)
  for (const listener of [...registration.listeners]) {
    call(listener)
    if (event.__isStopPropagation) break
  }
  if (!event.__isPreventDefault) {
    if (event.__instead) event.__instead()
    else if (registration.defaultHandler) call(registration.defaultHandler)
  }
  if (broadcast) for (const view of shell.views.all()) view.call('EventUtil.trigger', name, data as Json)
}

/** The event bus of this web view. */
export const EventUtil = { ENUMS, NETWORK, on, off, setDefaultHandler, trigger }

/** Listens until the calling component is unmounted. */
export function useEvent<Data>(name: EventName, listener: Listener<Data>, first = false): void {
  on(name, listener, first)
  onScopeDispose(() => off(name, listener))
}

shell.expose('EventUtil.trigger', (name: EventName, data?: Json) => trigger(name, data))

function networkState(type: ConnectionType): NetworkState {
  if (type === 'none') return NETWORK.OFFLINE
  return type === 'wifi' || type === 'ethernet' ? NETWORK.WIFI : NETWORK.CELLULAR
}

/**
 * Makes `NETWORK.NOW` return the phone's current connection. Raises `NET_CHANGE` at once, and whenever the connection
 * changes.
 */
export function watchNetworkState() {
  const read = () => networkState(shell.network.type())
  const announce = () => trigger(ENUMS.NET_CHANGE)
  NETWORK._nowStatus = NETWORK.NOW
  Object.defineProperty(NETWORK, 'NOW', {
    enumerable: true,
    get() {
      const now = read()
      if (now !== NETWORK._nowStatus) setTimeout(announce)
      return now
    },
    set(state: NetworkState) {
      NETWORK._nowStatus = state
    },
  })
  shell.on('netchange', announce)
  setDefaultHandler(ENUMS.NET_CHANGE, () => {
    NETWORK.NOW = read()
  })
  announce()
}

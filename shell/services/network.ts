import type { ConnectionType } from '../types'
import { isMobileDevice } from './device'

const knownTypes: ConnectionType[] = ['wifi', 'ethernet', 'cellular']

/**
 * The type of the present connection. If a computer's browser doesn't name it, "ethernet" is assumed, as computers
 * hardly ever pay for their traffic.
 */
export function connectionType(): ConnectionType {
  if (!navigator.onLine) return 'none'
  const { type } = (navigator as { connection?: { type?: ConnectionType } }).connection ?? {}
  if (type && knownTypes.includes(type)) return type
  return isMobileDevice() ? 'unknown' : 'ethernet'
}

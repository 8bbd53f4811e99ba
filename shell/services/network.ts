import type { ConnectionType } from '../types'
import { isMobile } from './device'

const known: ConnectionType[] = ['wifi', 'ethernet', 'cellular']

/** A computer's browser doesn't name its connection, and a computer is hardly ever on a metered one. */
export function connectionType(): ConnectionType {
  if (!navigator.onLine) return 'none'
  const { type } = (navigator as { connection?: { type?: ConnectionType } }).connection ?? {}
  if (type && known.includes(type)) return type
  return isMobile() ? 'unknown' : 'ethernet'
}

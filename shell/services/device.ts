import type { Device, KeyValueStore } from '../types'
import { version } from '../../package.json'

const INSTALLATION = 'PHONE_INSTALLATION'

/** A random id of this installation, created on the first call: browsers don't tell a serial number. */
export function installationId(storage: KeyValueStore): string {
  const stored = storage.get(INSTALLATION)
  if (stored) return stored
  const id = crypto.randomUUID().replaceAll('-', '')
  storage.set(INSTALLATION, id)
  return id
}

/** iPads call themselves Macintosh, but a real Macintosh has no touch screen. */
const isAppleTablet = (agent: string, touches: number) => touches > 1 && agent.includes('Macintosh')

/** Whether this is a phone or a tablet, whose connection may cost money. */
export const isMobileDevice = (agent = navigator.userAgent, touches = navigator.maxTouchPoints): boolean =>
  /Mobile|Android|iPhone|iPad/.test(agent) || isAppleTablet(agent, touches)

export function describeDevice(agent = navigator.userAgent, touches = navigator.maxTouchPoints): Omit<Device, 'imei'> {
  if (isAppleTablet(agent, touches)) {
    const version = /Version\/([\d.]+)/.exec(agent)?.[1] ?? 'unknown'
    return { os: { name: 'iOS', version, vendor: 'Apple' }, vendor: 'Apple', model: 'iPad', version: shortVersion }
  }
  const apple = /(iPhone|iPad|iPod).*? OS ([\d_]+)/.exec(agent)
  if (apple) {
    const os = { name: 'iOS' as const, version: apple[2]!.replaceAll('_', '.'), vendor: 'Apple' }
    return { os, vendor: 'Apple', model: apple[1]!, version: shortVersion }
  }
  const android = /Android ([\d.]+)(?:; ([^;)]+))?/.exec(agent)
  const os = { name: 'Android' as const, version: android?.[1] ?? 'unknown', vendor: 'Google' }
  return { os, vendor: android ? 'Android' : 'Browser', model: android?.[2] ?? 'unknown', version: shortVersion }
}

const shortVersion = version.replace(/\.0$/, '')

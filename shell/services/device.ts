import type { Device, KeyValueStore } from '../types'
import { version } from '../../package.json'

const INSTALLATION = 'PHONE_INSTALLATION'

/** Browsers tell no serial number, so each installation gets an identity of its own. */
export function installationId(storage: KeyValueStore): string {
  const stored = storage.get(INSTALLATION)
  if (stored) return stored
  const id = crypto.randomUUID().replaceAll('-', '')
  storage.set(INSTALLATION, id)
  return id
}

export function describeDevice(agent = navigator.userAgent): Omit<Device, 'imei'> {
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

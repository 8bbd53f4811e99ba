import { storage } from '@/native/stores'
import { EventUtil } from './events'
import { askAboutMobileData, hasAgreedToMobileData, isConnectionTypeUnknown } from './mobileData'

const WIFI_ONLY = 'WIFI_ONLY'
const GO_ON = 1
const UNNAMED = '无法确认当前是否为WIFI环境，可能消耗移动流量，是否继续？'

/** The user's setting "Wi-Fi only". A full synchronisation asks about mobile data even without it. */
export const isWifiOnly = () => storage<boolean>(WIFI_ONLY) === true
export const setWifiOnly = (only: boolean) => storage(WIFI_ONLY, only)

/** Whether the application may now load data that the user hasn't asked for. */
export function mayLoadUnrequestedData(): boolean {
  const { NOW, WIFI, OFFLINE } = EventUtil.NETWORK
  return NOW === WIFI || (NOW !== OFFLINE && (!isWifiOnly() || hasAgreedToMobileData(UNNAMED)))
}

/**
 * Whether a download that the user starts may run. Asks him first if he has set "Wi-Fi only" and may be using mobile
 * data.
 */
export async function confirmLoadWithoutWifi(): Promise<boolean> {
  if (EventUtil.NETWORK.NOW !== EventUtil.NETWORK.CELLULAR || !isWifiOnly()) return true
  const question = isConnectionTypeUnknown() ? UNNAMED : '当前不在WIFI环境，将消耗移动流量，是否继续？'
  return (await askAboutMobileData(question, ['取消', '继续'], GO_ON)) === GO_ON
}

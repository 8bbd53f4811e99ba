import { storage } from '@/native/stores'
import { EventUtil } from './events'
import { askAboutData, hasAgreed, isConnectionUnnamed } from './mobileData'

const WIFI_ONLY = 'WIFI_ONLY'
const GO_ON = 1
const UNNAMED = '无法确认当前是否为WIFI环境，可能消耗移动流量，是否继续？'

/** The user's wish that synchronisation and pictures spare the mobile data. */
export const isWifiOnly = () => storage<boolean>(WIFI_ONLY) === true
export const setWifiOnly = (only: boolean) => storage(WIFI_ONLY, only)

/** Whether data may travel now that nobody has asked for. */
export function mayStartByItself(): boolean {
  const { NOW, WIFI, OFFLINE } = EventUtil.NETWORK
  return NOW === WIFI || (NOW !== OFFLINE && (!isWifiOnly() || hasAgreed(UNNAMED)))
}

/** For what the user starts by hand: off Wi-Fi, their own wish is put before them. */
export async function agreesToStart(): Promise<boolean> {
  if (EventUtil.NETWORK.NOW !== EventUtil.NETWORK.CELLULAR || !isWifiOnly()) return true
  const question = isConnectionUnnamed() ? UNNAMED : '当前不在WIFI环境，将消耗移动流量，是否继续？'
  return (await askAboutData(question, ['取消', '继续'], GO_ON)) === GO_ON
}

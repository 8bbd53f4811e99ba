import { storage } from '@/native/stores'
import { NativeUI } from '@/native/ui'
import { EventUtil } from './events'

const WIFI_ONLY = 'WIFI_ONLY'
const GO_ON = 1

/** The user's wish that synchronisation and pictures spare the mobile data. */
export const isWifiOnly = () => storage<boolean>(WIFI_ONLY) === true
export const setWifiOnly = (only: boolean) => storage(WIFI_ONLY, only)

/** Whether data may travel now that nobody has asked for. */
export function mayStartByItself(): boolean {
  const { NOW, WIFI, OFFLINE } = EventUtil.NETWORK
  return NOW === WIFI || (NOW !== OFFLINE && !isWifiOnly())
}

/** For what the user starts by hand: off Wi-Fi, their own wish is put before them. */
export async function agreesToStart(): Promise<boolean> {
  if (EventUtil.NETWORK.NOW !== EventUtil.NETWORK.CELLULAR || !isWifiOnly()) return true
  return await NativeUI.showDialog('提示', '当前不在WIFI环境，将消耗移动流量，是否继续？', ['取消', '继续']) === GO_ON
}

import { shell } from '@shell'
import { REQUEST_URL } from '@/config/requestUrl'
import { NativeUI } from '@/native/ui'
import type { VersionFile } from '@/native/version'

const isWhole = (path: string) => /^https?:\/\//.test(path)

/** The version file names a package by its whole address, or by its path on the server. */
export const packageAddress = (path: string) =>
  isWhole(path) ? path : `${REQUEST_URL.hosts.host}/${path.replace(/^\/+/, '')}`

/** Apple's phones know the plain form of an address; only what would end the value is written otherwise. */
const asValue = (address: string) => encodeURI(address).replace(/[&#]/g, encodeURIComponent)

/**
 * Brings the update that the server offers. A phone that keeps the application itself up to date starts anew with it;
 * on any other the system fetches and installs the package.
 */
export async function fetchUpdate(file: VersionFile): Promise<void> {
  // The page that asked may have a layer of its own, which the user could put away.
  NativeUI.closeWating()
  // The new start would take whatever he begins meanwhile.
  const waiting = NativeUI.showWaiting('', false)
  if (await shell.renew().catch(() => false)) return
  void waiting.close()
  const isApple = shell.device.os.name === 'iOS'
  const { pagePath } = (isApple ? file.IOS : file.ANDROID)!
  const address = packageAddress(pagePath)
  // The server itself keeps the manifest of a package; elsewhere a shop may offer it.
  const isManifest = isApple && (!isWhole(pagePath) || pagePath.endsWith('.plist'))
  shell.openOutside(isManifest ? `itms-services://?action=download-manifest&url=${asValue(address)}` : address)
}

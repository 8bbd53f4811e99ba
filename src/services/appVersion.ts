import { shell } from '@shell'
import { REQUEST_URL } from '@/config/requestUrl'
import { NativeUI } from '@/native/ui'
import type { VersionFile } from '@/native/version'

const isWhole = (path: string) => /^https?:\/\//.test(path)

/**
 * Returns the download address of a package. The version file names the package by its full address or by its path on
 * the server.
 */
export const appPackageAddress = (path: string) =>
  isWhole(path) ? path : `${REQUEST_URL.hosts.host}/${path.replace(/^\/+/, '')}`

/**
 * Escapes an address as a query value. Keeps slashes and colons, as iPhones expect them; "&" and "#" would end the
 * value.
 */
const asValue = (address: string) => encodeURI(address).replace(/[&#]/g, encodeURIComponent)

/**
 * Updates the application and restarts it, if the phone can do that. Otherwise opens the address of the package, which
 * the system downloads and installs.
 */
export async function installUpdate(file: VersionFile): Promise<void> {
  // Closes the waiting layer of the calling page: the user could dismiss it and go on working.
  NativeUI.closeWating()
  // The user can't dismiss this layer: the restart would discard what he begins meanwhile.
  const waiting = NativeUI.showWaiting('', false)
  if (await shell.updateApplication().catch(() => false)) return
  void waiting.close()
  const isApple = shell.device.os.name === 'iOS'
  const { pagePath } = (isApple ? file.IOS : file.ANDROID)!
  const address = appPackageAddress(pagePath)
  // A path on the server or a ".plist" leads to the manifest of a package, any other address to an app shop.
  const isManifest = isApple && (!isWhole(pagePath) || pagePath.endsWith('.plist'))
  shell.openOutside(isManifest ? `itms-services://?action=download-manifest&url=${asValue(address)}` : address)
}

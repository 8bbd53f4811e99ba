import { shell } from '@shell'
import { REQUEST_URL } from '@/config/requestUrl'
import type { VersionFile } from '@/native/version'

/** The version file names a package by its whole address, or by its path on the server. */
export const packageAddress = (path: string) =>
  /^https?:\/\//.test(path) ? path : `${REQUEST_URL.hosts.host}/${path.replace(/^\/+/, '')}`

/**
 * Brings the update that the server offers. A phone that keeps the application itself up to date starts anew with it;
 * on any other the system fetches and installs the package.
 */
export async function fetchUpdate(file: VersionFile): Promise<void> {
  if (await shell.renew().catch(() => false)) return
  const isApple = shell.device.os.name === 'iOS'
  const address = packageAddress((isApple ? file.IOS : file.ANDROID)!.pagePath)
  const isManifest = isApple && address.endsWith('.plist')
  shell.openOutside(isManifest ? `itms-services://?action=download-manifest&url=${encodeURIComponent(address)}` : address)
}

const PACKAGE = '_www/'

const isPackageAddress = (address: string) => address.startsWith(PACKAGE)

/**
 * Turns "_www/…" and paths of phone files into addresses that a frame can load. "_www/index.html" stands for the
 * launcher.
 */
export function resolveAddress(address: string): string {
  if (/^_(doc|downloads|documents)\//.test(address)) return `/${address}`
  if (!isPackageAddress(address)) return address
  const path = address.slice(PACKAGE.length)
  return `/${path.replace(/^index\.html/, 'launcher.html')}`
}

/**
 * The `sandbox` attribute for an outside page's iframe; null for pages of the application. The attribute keeps the page
 * from all stored data, even if the page redirects to the phone's own address. Tabs that the page opens aren't
 * restricted.
 */
export const frameSandboxAttributeFor = (address: string): string | null =>
  isPackageAddress(address) ? null : 'allow-scripts allow-forms allow-popups allow-popups-to-escape-sandbox'

/** Whether `openOutside` may open the address. "javascript:" and others could run within the phone's page. */
export const isAddressForOutsideApplication = (address: string) =>
  /^(https?|tel|sms|mailto|itms-services):/i.test(address)

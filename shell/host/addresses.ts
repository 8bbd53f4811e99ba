const PACKAGE = '_www/'

const isPackageAddress = (address: string) => address.startsWith(PACKAGE)

/** "_www/…" names a page of the package; its entry page stands beside the phone's own. */
export function resolveAddress(address: string): string {
  if (/^_(doc|downloads|documents)\//.test(address)) return `/${address}`
  if (!isPackageAddress(address)) return address
  const path = address.slice(PACKAGE.length)
  return `/${path.replace(/^index\.html/, 'launcher.html')}`
}

/**
 * The sandbox of a page from elsewhere, which must not reach the phone; null for pages of the package. It has no origin
 * of its own: an address that redirects to the phone's would get what the application has stored. What it opens in a tab
 * of the browser is a page like any other there.
 */
export const isolation = (address: string): string | null =>
  isPackageAddress(address) ? null : 'allow-scripts allow-forms allow-popups allow-popups-to-escape-sandbox'

/** Of what the system opens in the phone's place. Any other address, such as "javascript:", would act within it. */
export const leadsOutside = (address: string) => /^(https?|tel|sms|mailto|itms-services):/i.test(address)

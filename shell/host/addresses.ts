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
 * The sandbox of a page from elsewhere, which must not reach the phone. One that comes from the phone's own origin goes
 * without what it has stored there; null for pages of the package.
 */
export function isolation(address: string): string | null {
  if (isPackageAddress(address)) return null
  const limits = 'allow-scripts allow-forms allow-popups'
  return new URL(resolveAddress(address), location.href).origin === location.origin ? limits : `${limits} allow-same-origin`
}

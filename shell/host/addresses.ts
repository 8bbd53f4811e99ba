const PACKAGE = '_www/'

export const isPackageAddress = (address: string) => address.startsWith(PACKAGE)

/** "_www/…" names a page of the package; its entry page stands beside the phone's own. */
export function resolveAddress(address: string): string {
  if (/^_(doc|downloads|documents)\//.test(address)) return `/${address}`
  if (!isPackageAddress(address)) return address
  const path = address.slice(PACKAGE.length)
  return `/${path.replace(/^index\.html/, 'launcher.html')}`
}

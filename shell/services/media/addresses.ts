const FILE = /^_(doc|downloads|documents|www)\//
const SHOWN_FILE = /^\/(?=_(doc|downloads|documents|www)\/)/

export function phoneFileAddress(path: string): string {
  if (path.startsWith('_www/')) return path.slice('_www'.length)
  return FILE.test(path) ? `/${path}` : path
}

/**
 * The path of the phone file that an address shows; other addresses are returned unchanged. Also accepts addresses with
 * the phone's own origin, as elements return them.
 */
export function phoneFilePath(address: string, origin = location.origin): string {
  const local = address.startsWith(`${origin}/`) ? address.slice(origin.length) : address
  return SHOWN_FILE.test(local) ? local.slice(1) : address
}

const FILE = /^_(doc|downloads|documents|www)\//
const SHOWN_FILE = /^\/(?=_(doc|downloads|documents|www)\/)/

export function addressOf(path: string): string {
  if (path.startsWith('_www/')) return path.slice('_www'.length)
  return FILE.test(path) ? `/${path}` : path
}

/** A page that reads an address back from an element gets it with the phone's own origin. */
export function pathOf(address: string, origin = location.origin): string {
  const local = address.startsWith(`${origin}/`) ? address.slice(origin.length) : address
  return SHOWN_FILE.test(local) ? local.slice(1) : address
}

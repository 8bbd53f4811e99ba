export type QueryValue = string | number | boolean | null | undefined

export interface PathInfo {
  fullName: string
  name: string
  type: string
  path: string
  fullPath: string
}

/**
 * Writes a record as a query string, without its undefined members. `withMark` puts "?" before a string that isn't
 * empty.
 */
export function encodeURLParam(record?: Record<string, QueryValue> | null, withMark = false): string {
  const text = Object.entries(record ?? {})
    .filter(([, value]) => value !== undefined)
    .map(([name, value]) => `${name}=${encodeURIComponent(String(value))}`)
    .join('&')
  return text && withMark ? `?${text}` : text
}

function decoded(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    // A typed percent sign ("50%") can't be decoded: returns the text unchanged.
    return text
  }
}

export function decodeURLParam(text: string, isAddress = false): Record<string, string | null> {
  const query = isAddress ? text.split('?')[1] : text
  if (!query) return {}
  return Object.fromEntries(
    query.split('&').map((part) => {
      const [name = '', value] = part.split('=')
      return [name, value ? decoded(value) : null]
    }),
  )
}

export function decodePathFileInfo(fullPath: string): PathInfo {
  const [address = ''] = fullPath.split('?')
  const slash = address.lastIndexOf('/')
  const fullName = address.slice(slash + 1)
  const dot = fullName.lastIndexOf('.')
  return {
    fullName,
    name: dot < 0 ? fullName : fullName.slice(0, dot),
    type: fullName.slice(dot + 1),
    path: address.slice(0, Math.max(0, slash)),
    fullPath,
  }
}

/** The full address as the browser writes it; null if the text is no address. Many phones have no `URL.canParse`. */
export function toFullWebAddress(text: string, base?: string): string | null {
  try {
    return new URL(text, base).href
  } catch {
    return null
  }
}

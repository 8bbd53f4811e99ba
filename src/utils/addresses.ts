export type QueryValue = string | number | boolean | null | undefined

export interface PathInfo {
  fullName: string
  name: string
  type: string
  path: string
  fullPath: string
}

/** Query text of a record; members without a value are left out, and an empty record gives an empty text. */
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
    // A lone percent sign, as people type it: the text stands for itself.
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

/** The address as a browser writes it; null for a text that is none. Many phones have no `URL.canParse`. */
export function wholeAddress(text: string, base?: string): string | null {
  try {
    return new URL(text, base).href
  } catch {
    return null
  }
}

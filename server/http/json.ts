/** Rows for each call of `JSON.stringify`: 40 MB of text take six times as long in a single call. */
const ROWS = 100
const CHUNK_BYTES = 1 << 20
/** Most bytes in UTF-8 for one unit of a string's `length`. */
const MAX_UNIT_BYTES = 3

const isLong = (value: unknown) => Array.isArray(value) && value.length > ROWS

/** Looks two levels deep: into the response and the records in it. */
function holdsLongList(value: unknown, depth = 2): value is object {
  if (typeof value !== 'object' || !value || Array.isArray(value) || !depth) return false
  return Object.values(value).some((part) => isLong(part) || holdsLongList(part, depth - 1))
}

function* textsOf(value: unknown): Generator<string> {
  if (isLong(value)) {
    const rows = value as unknown[]
    for (let start = 0; start < rows.length; start += ROWS)
      yield (start ? ',' : '[') + JSON.stringify(rows.slice(start, start + ROWS)).slice(1, -1)
    yield ']'
  } else if (holdsLongList(value)) {
    const parts = Object.entries(value).filter(([, part]) => part !== undefined)
    for (const [index, [name, part]] of parts.entries()) {
      yield `${index ? ',' : '{'}${JSON.stringify(name)}:`
      yield* textsOf(part)
    }
    yield '}'
  } else yield JSON.stringify(value)
}

/** The same bytes as `JSON.stringify` gives, in chunks: this is faster for long lists. */
export function encodeJsonInChunks(value: unknown): Buffer[] {
  const chunks: Buffer[] = []
  let chunk = Buffer.alloc(0)
  let filled = 0
  for (const text of textsOf(value)) {
    const most = text.length * MAX_UNIT_BYTES
    if (most > chunk.length - filled) {
      if (filled) chunks.push(chunk.subarray(0, filled))
      chunk = Buffer.allocUnsafe(Math.max(most, filled ? CHUNK_BYTES : 0))
      filled = 0
    }
    filled += chunk.write(text, filled)
  }
  return [...chunks, chunk.subarray(0, filled)]
}

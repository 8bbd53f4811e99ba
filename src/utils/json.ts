const isRecord = (value: unknown): value is object =>
  typeof value === 'object' && value !== null && !('toJSON' in value)

/**
 * `JSON.stringify` for values that may hold thousands of rows. It writes each row by itself: a browser takes ten times
 * as long for a megabyte in one piece.
 */
export function stringifyLongLists(value: unknown): string | undefined {
  if (!isRecord(value)) return JSON.stringify(value)
  if (Array.isArray(value)) return `[${value.map((row) => JSON.stringify(row) ?? 'null').join()}]`
  const members = Object.entries(value).flatMap(([name, member]) => {
    const text = stringifyLongLists(member)
    return text === undefined ? [] : `${JSON.stringify(name)}:${text}`
  })
  return `{${members.join()}}`
}

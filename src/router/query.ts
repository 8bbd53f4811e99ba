import { useRoute } from 'vue-router'

const readers = {
  text: (value: string | undefined) => value ?? '',
  number: (value: string | undefined) => (value ? Number(value) : Number.NaN),
  /** False for "false", "0", "undefined", "null" and an empty or missing value. */
  flag: (value: string | undefined) => Boolean(value) && !['false', '0', 'undefined'].includes(value!),
  /** A record or list from its JSON text; null if the text is missing or damaged. */
  json: (value: string | undefined) => {
    try {
      return value ? (JSON.parse(value) as unknown) : null
    } catch {
      return null
    }
  },
}

/** The text that stands in a query for the value null. */
export const NULL_QUERY_VALUE = 'null'

type Kind = keyof typeof readers
type Values<Shape extends Record<string, Kind>> = { [Name in keyof Shape]: ReturnType<(typeof readers)[Shape[Name]]> }

/**
 * Reads the query values of the page and converts them from text to the given types:
 * `const { id, editable } = useQuery({ id: 'text', editable: 'flag' })`.
 */
export function useQuery<Shape extends Record<string, Kind>>(shape: Shape): Values<Shape> {
  const { query } = useRoute()
  const read = ([name, kind]: [string, Kind]) => {
    const value = query[name]
    const text = (Array.isArray(value) ? value.at(-1) : value) ?? undefined
    return [name, readers[kind](text === NULL_QUERY_VALUE ? undefined : text)]
  }
  return Object.fromEntries(Object.entries(shape).map(read)) as Values<Shape>
}

import { useRoute } from 'vue-router'

const readers = {
  text: (value: string | undefined) => value ?? '',
  number: (value: string | undefined) => (value ? Number(value) : Number.NaN),
  /** "false", "0" and nothing at all are false. */
  flag: (value: string | undefined) => Boolean(value) && !['false', '0', 'undefined'].includes(value!),
  /** A record or list that travelled as JSON text; null when there is none. */
  json: (value: string | undefined) => {
    try {
      return value ? (JSON.parse(value) as unknown) : null
    } catch {
      return null
    }
  },
}

/** So travels a field in which a record has nothing. */
export const NOTHING = 'null'

type Kind = keyof typeof readers
type Values<Shape extends Record<string, Kind>> = { [Name in keyof Shape]: ReturnType<(typeof readers)[Shape[Name]]> }

/**
 * The query values of the page, which arrive as text, as what they mean:
 * `const { id, editable } = useQuery({ id: 'text', editable: 'flag' })`.
 */
export function useQuery<Shape extends Record<string, Kind>>(shape: Shape): Values<Shape> {
  const { query } = useRoute()
  const read = ([name, kind]: [string, Kind]) => {
    const value = query[name]
    const text = (Array.isArray(value) ? value.at(-1) : value) ?? undefined
    return [name, readers[kind](text === NOTHING ? undefined : text)]
  }
  return Object.fromEntries(Object.entries(shape).map(read)) as Values<Shape>
}

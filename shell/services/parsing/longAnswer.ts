import type { LargeResponse, LargeResponseOptions } from '../../types'

/** The most rows in a slice: as many as the database stores in one transaction. */
const ROWS = 999
/** The most characters that a slice holds on average: a page receives them in a few milliseconds. */
const LETTERS = 1 << 19

type Texts = Record<string, string>

interface TakenApart extends Omit<LargeResponse, 'readSlice'> {
  readSlice(list: string, slice: number): object[]
}

/** Parses a response and takes out its long lists, whose rows are then read slice by slice. */
export function parseResponseSlices(
  json: string,
  { listField, sortColumn }: LargeResponseOptions,
  { parse } = JSON,
): TakenApart {
  const responseWithoutRows = parse(json) as Record<string, unknown> | null
  const content = responseWithoutRows?.[listField]
  const holder = Object(Array.isArray(content) ? responseWithoutRows : content) as Record<string, unknown>
  const lists = new Map<string, object[]>()
  for (const name of holder === responseWithoutRows ? [listField] : Object.keys(holder)) {
    const rows = holder[name]
    if (!Array.isArray(rows)) continue
    lists.set(name, rows as object[])
    holder[name] = []
  }
  const all = [...lists.values()]
  if (sortColumn)
    for (const rows of all) (rows as Texts[]).sort((one, other) => (one[sortColumn]! < other[sortColumn]! ? -1 : 1))
  const count = all.reduce((sum, { length }) => sum + length, 0)
  const size = Math.min(ROWS, Math.ceil((LETTERS * count) / json.length))
  return {
    responseWithoutRows,
    sliceCounts: Object.fromEntries(Array.from(lists, ([name, rows]) => [name, Math.ceil(rows.length / (size || 1))])),
    readSlice: (list, slice) => lists.get(list)!.slice(slice * size, (slice + 1) * size),
  }
}

import type { PagedResult } from '@/app/request'
import type { Page as PageRequest } from '@/app/request/actions'
import { type LoaderOptions, useLoader } from './loader'

export type RowId = string | number

type IdField<T> = { [Field in keyof T]-?: T[Field] extends RowId ? Field : never }[keyof T] & string

export type { PageRequest }

export interface ListOptions<T, Query> extends Omit<LoaderOptions<Query, never>, 'load'> {
  /** The field that tells one row from another. */
  id: IdField<T>
  /** Answers a page of the server's list, or the whole list at once. */
  load: (query: Query, page: PageRequest) => Promise<PagedResult<T> | readonly T[]>
  pageSize?: number
  /** After a refresh a list of pages begins at the top, and one that comes whole leaves the user at his place. This decides it. */
  fromTop?: boolean
}

export interface List<T> {
  /** Change them through `patch` and `remove`. */
  readonly rows: readonly Readonly<T>[]
  /** How many there are, loaded or not. */
  readonly total: number
  readonly hasMore: boolean
  /** "loading": nothing to show yet. "refreshing": the rows in sight are being replaced. */
  readonly state: 'loading' | 'refreshing' | 'extending' | 'failed' | 'ready'
  /** The rows are still those of the search before. */
  readonly outdated: boolean
  readonly failure: string
  /** Grows whenever the list has begun anew. */
  readonly round: number
  /** Grows when the user has to begin at the top. */
  readonly restarts: number
  idOf(row: Readonly<T>): RowId
  refresh(): void
  more(): void
  retry(): void
  /** Lays the fields over the row, when it is there. */
  patch(id: RowId, fields: Partial<T>): void
  remove(id: RowId): void
}

interface Held<T> {
  rows: readonly T[]
  total: number
  hasMore: boolean
  round: number
  restarts: number
  /** The list comes at once, not page by page. */
  isWhole: boolean
  /** So many rows from the start of the server's list have been seen; a row that leaves moves the others up. */
  seen: number
}

type Page<T> = Omit<Held<T>, 'round' | 'restarts'>

/** One row for each id; a newer one takes the place of the older. */
function joinRows<T>(rows: readonly T[], idOf: (row: T) => RowId): T[] {
  return [...new Map(rows.map((row) => [idOf(row), row])).values()]
}

/** Reads the pages of a list, and knows what has left it meanwhile. */
function usePages<T extends object, Query>({ id, load, pageSize = 10, fromTop }: ListOptions<T, Query>) {
  const idOf = (row: Readonly<T>) => row[id] as RowId
  const numberOf = (seen: number) => Math.floor(seen / pageSize) + 1
  const sent = () => ({ gone: 0, edits: [] as ((row: T) => T)[] })
  /** How many rows have left since the newest request was sent, and what became of others: its answer may not know. */
  let since = sent()
  let rounds = 0
  let restarts = 0
  let shown: Query | undefined

  async function loadPage(query: Query, seen: number): Promise<Page<T>> {
    const PageNumber = numberOf(seen)
    const meanwhile = (since = sent())
    const answer = await load(query, { PageNumber, PageSize: pageSize })
    // The pages have moved under this answer: it may miss a row, or still hold the one that left.
    if (meanwhile.gone && meanwhile === since) return loadPage(query, Math.max(0, seen - meanwhile.gone))
    const isWhole = !('Items' in answer)
    const page = isWhole ? { Items: answer, CurrentPage: 1, TotalPages: 1, TotalItems: answer.length } : answer
    return {
      rows: meanwhile.edits.reduce((rows, edit) => rows.map(edit), page.Items),
      // As texts "9" would come after "10".
      total: Number(page.TotalItems) || 0,
      hasMore: Number(page.CurrentPage) < Number(page.TotalPages),
      isWhole,
      seen: PageNumber * pageSize,
    }
  }

  /** Goes on behind what is held, by the time of the request: another try may come after rows have left. */
  async function readOn(query: Query, held: () => Held<T> | undefined, from = held()?.seen ?? 0): Promise<Page<T>> {
    const page = await loadPage(query, from)
    const { seen, total } = held() ?? page
    if (page.total >= total) return page
    // Others have taken rows away, and those behind have moved up, into pages that were read before. Behind its new end a
    // server may tell no total.
    const start = Math.max(0, page.total ? seen - (total - page.total) : from - pageSize)
    if (numberOf(start) >= numberOf(from)) return page
    const earlier = await readOn(query, held, start)
    const isGapless = earlier.seen >= from && held()?.seen === seen
    return isGapless ? { ...page, total: earlier.total, rows: [...earlier.rows, ...page.rows] } : earlier
  }

  return {
    idOf,
    async first(query: Query): Promise<Held<T>> {
      const page = await loadPage(query, 0)
      if (fromTop ?? (!page.isWhole || query !== shown)) restarts++
      shown = query
      return { ...page, rows: joinRows(page.rows, idOf), round: ++rounds, restarts }
    },
    next: readOn,
    join: (held: Held<T>, page: Page<T>): Held<T> => ({
      ...held,
      ...page,
      rows: joinRows([...held.rows, ...page.rows], idOf),
    }),
    edit(edit: (row: T) => T) {
      since.edits.push(edit)
      return (held: Held<T>): Held<T> => ({ ...held, rows: held.rows.map(edit) })
    },
    without(held: Held<T>, id: RowId): Held<T> {
      const rows = held.rows.filter((row) => idOf(row) !== id)
      if (rows.length === held.rows.length) return held
      since.gone++
      return { ...held, rows, total: held.total - 1, seen: Math.max(0, held.seen - 1) }
    },
  }
}

/** A list of any length, loaded page by page from the server, or whole from the phone. */
export function useList<T extends object, Query = undefined>(options: ListOptions<T, Query>): List<T> {
  const pages = usePages(options)
  const loader = useLoader({ ...options, load: pages.first })
  const none: readonly T[] = []
  const more = () => {
    if (loader.data?.hasMore) loader.extend((query) => pages.next(query, () => loader.data), pages.join)
  }

  return {
    get rows() {
      return loader.data?.rows ?? none
    },
    get total() {
      return loader.data?.total ?? 0
    },
    get hasMore() {
      return loader.data?.hasMore ?? false
    },
    get state() {
      if (loader.failure) return 'failed'
      if (!loader.data) return 'loading'
      if (!loader.loading) return 'ready'
      return loader.extending ? 'extending' : 'refreshing'
    },
    get outdated() {
      return loader.outdated
    },
    get failure() {
      return loader.failure
    },
    get round() {
      return loader.data?.round ?? 0
    },
    get restarts() {
      return loader.data?.restarts ?? 0
    },
    idOf: pages.idOf,
    refresh: loader.reload,
    retry: loader.retry,
    more,
    patch: (id, fields) => loader.change(pages.edit((row) => (pages.idOf(row) === id ? { ...row, ...fields } : row))),
    remove(id) {
      loader.change((held) => pages.without(held, id))
      // Where no row is left, nobody can scroll on to the next ones.
      if (!loader.data?.rows.length) more()
    },
  }
}

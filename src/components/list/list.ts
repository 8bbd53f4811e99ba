import { logFailure } from '@/app/failureLog'
import { isOffline } from '@/app/online'
import { useRecordChange } from '@/app/recordChange'
import type { PagedResult } from '@/app/request'
import type { PagingFields as PageRequest } from '@/app/request/actions'
import { startWithoutWaitingLayer } from '@/native/waiting'
import { sortedBy } from '@/utils/lists'
import { type LoaderOptions, useLoader, waitUntilTrue } from './loader'

export type RowId = string | number

type IdField<T> = { [Field in keyof T]-?: T[Field] extends RowId ? Field : never }[keyof T] & string

export type { PageRequest }

export interface ListOptions<T, Query> extends Omit<LoaderOptions<Query, never>, 'load'> {
  /** The field that holds a row's unique id. */
  id: IdField<T>
  /** The field with the id of the business record that a row is about. By default it is the row's own id. */
  recordId?: IdField<T>
  /** Returns one page of the server's list, or the whole list. */
  load: (query: Query, page: PageRequest) => Promise<PagedResult<T> | readonly T[]>
  pageSize?: number
  /**
   * Called before the rows are loaded again because one of their records has changed. Updates the phone's copy of the
   * record, or figures beside the list.
   */
  onRecordChange?: (id: string) => unknown
  /**
   * Whether a refresh scrolls to the top. By default a list loaded in pages does so, and one loaded as a whole keeps
   * its position.
   */
  refreshScrollsToTop?: boolean
}

export interface List<T> {
  /** Read-only: use `patch` and `remove` to change them. */
  readonly rows: readonly Readonly<T>[]
  /** The number of all rows, including those that aren't loaded yet. */
  readonly total: number
  readonly hasMore: boolean
  /**
   * "loading": there is no result yet. "refreshing": the visible rows are being replaced. "extending": the next page is
   * being loaded.
   */
  readonly state: 'loading' | 'refreshing' | 'extending' | 'failed' | 'ready'
  /** The rows still belong to the previous search: taps on them must be ignored. */
  readonly outdated: boolean
  readonly failure: string
  /** Increases whenever the list has been loaded from its first row. */
  readonly reloadCount: number
  /** Increases whenever the list has to scroll to the top. */
  readonly scrollResetCount: number
  idOf(row: Readonly<T>): RowId
  refresh(): void
  loadMore(): void
  retry(): void
  /** Changes fields of a row that is loaded or being loaded. */
  patch(id: RowId, fields: Partial<T>): void
  remove(id: RowId): void
}

interface Held<T> {
  rows: readonly T[]
  total: number
  hasMore: boolean
  round: number
  restarts: number
  /** The whole list was loaded at once, not page by page. */
  isWhole: boolean
  /**
   * The number of rows read from the start of the server's list. Decreases when a row is removed, since all later rows
   * move up.
   */
  seen: number
}

type Page<T> = Omit<Held<T>, 'round' | 'restarts'>

/** Keeps one row for each id: a later row replaces an earlier one. */
function joinRows<T>(rows: readonly T[], idOf: (row: T) => RowId): T[] {
  return [...new Map(rows.map((row) => [idOf(row), row])).values()]
}

/** Loads a list's pages, and makes up for rows that are removed between the requests. */
function usePages<T extends object, Query>({ id, load, pageSize = 10, refreshScrollsToTop }: ListOptions<T, Query>) {
  const idOf = (row: Readonly<T>) => row[id] as RowId
  const numberOf = (seen: number) => Math.floor(seen / pageSize) + 1
  const noChanges = () => ({ gone: 0, edits: [] as ((row: T) => T)[] })
  /**
   * The number of removed rows and the edits since the newest request was sent: its response may lack these changes.
   */
  let since = noChanges()
  let rounds = 0
  let restarts = 0
  let shown: Query | undefined

  async function loadPage(query: Query, seen: number, PageSize = pageSize): Promise<Page<T>> {
    const PageNumber = numberOf(seen)
    const meanwhile = (since = noChanges())
    const answer = await load(query, { PageNumber, PageSize })
    // A row was removed during the request: the page may miss another row or still contain the removed one, so it is
    // loaded again.
    if (meanwhile.gone && meanwhile === since) return loadPage(query, Math.max(0, seen - meanwhile.gone), PageSize)
    const isWhole = !('Items' in answer)
    const page = isWhole ? { Items: answer, CurrentPage: 1, TotalPages: 1, TotalItems: answer.length } : answer
    return {
      rows: meanwhile.edits.reduce((rows, edit) => rows.map(edit), page.Items),
      total: page.TotalItems || 0,
      hasMore: page.CurrentPage < page.TotalPages,
      isWhole,
      seen: PageNumber * PageSize,
    }
  }

  /** Loads the page after the last loaded row. `held` is a function because rows may be removed before a retry. */
  async function readOn(query: Query, held: () => Held<T> | undefined, from = held()?.seen ?? 0): Promise<Page<T>> {
    const page = await loadPage(query, from)
    const { seen, total } = held() ?? page
    if (page.total >= total) return page
    // Other users have removed rows, so later rows have moved up into pages that were already loaded. Loads these pages
    // again. The server may send no total for a page beyond the end of the list.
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
      if (refreshScrollsToTop ?? (!page.isWhole || query !== shown)) restarts++
      shown = query
      return { ...page, rows: joinRows(page.rows, idOf), round: ++rounds, restarts }
    },
    next: readOn,
    /** Loads again, in one request, what the list has loaded so far. */
    async reread(query: Query, { seen }: Held<T>): Promise<Page<T>> {
      const page = await loadPage(query, 0, Math.ceil(seen / pageSize) * pageSize)
      // Some servers return fewer rows at once than `PageSize` asks for.
      return { ...page, seen: page.rows.length }
    },
    /** Rows that were shown before keep their order: some servers send the row first that was changed last. */
    replace(held: Held<T>, page: Page<T>): Held<T> {
      const indexes = new Map(held.rows.map((row, index) => [idOf(row), index]))
      const isKnown = (row: T) => indexes.has(idOf(row))
      const known = sortedBy(page.rows.filter(isKnown), (row) => indexes.get(idOf(row))!)
      const rows = page.rows.map((row) => (isKnown(row) ? known.shift()! : row))
      return { ...held, ...page, rows: joinRows(rows, idOf) }
    },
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

/** Loads a list page by page, or as a whole if `load` returns all rows. */
export function useList<T extends object, Query = undefined>(options: ListOptions<T, Query>): List<T> {
  const { recordId = options.id } = options
  const pages = usePages(options)
  const loader = useLoader({ ...options, load: pages.first })
  const none: readonly T[] = []
  const loadMore = () => {
    if (loader.data?.hasMore) loader.extend((query) => pages.next(query, () => loader.data), pages.join)
  }
  useRecordChange(
    // Without a network the list could only show an error.
    () => !isOffline(),
    async (id) => {
      // The response to a running request may lack the change.
      await waitUntilTrue(() => !loader.loading)
      if (!loader.data?.rows.some((row) => String(row[recordId]) === id)) return
      // Keeps the scroll position and the ticks, unlike `reload`.
      startWithoutWaitingLayer(() =>
        loader.extend(async (query) => {
          await Promise.resolve(options.onRecordChange?.(id)).catch(logFailure)
          return pages.reread(query, loader.data!)
        }, pages.replace),
      )
    },
  )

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
    get reloadCount() {
      return loader.data?.round ?? 0
    },
    get scrollResetCount() {
      return loader.data?.restarts ?? 0
    },
    idOf: pages.idOf,
    refresh: loader.reload,
    retry: loader.retry,
    loadMore,
    patch: (id, fields) => loader.change(pages.edit((row) => (pages.idOf(row) === id ? { ...row, ...fields } : row))),
    remove(id) {
      loader.change((held) => pages.without(held, id))
      // Loads the next page if no row is left: the user can't scroll an empty list to load it.
      if (!loader.data?.rows.length) loadMore()
    },
  }
}

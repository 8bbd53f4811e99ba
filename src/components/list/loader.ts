import { computed, getCurrentScope, onScopeDispose, type Ref, ref, shallowRef, type ShallowRef, watch } from 'vue'
import { shell } from '@shell'
import { type EventName, useEvent } from '@/app/events'
import { logFailure } from '@/app/failureLog'
import { isOffline, useReconnection } from '@/app/online'
import { refusalOf } from '@/app/request'
import { runWithWaitingLayer } from '@/native/waiting'
import { pause } from '@/utils/pause'
import { UserError } from '@/utils/userError'
import { failureText, type FailureText, textUnlessRefused } from '../failure'

/** In ms. A new request waits at most this long for an outdated one to end, unless `oneAtATime` is set. */
const PATIENCE = 400

const FAILURE = '获取数据失败'
export const NO_NETWORK_TEXT = '当前无可用网络'

/** How a loader waits for its requests and shows failures. */
export interface LoadingOptions {
  /**
   * The message when loading fails. By default there is none if the server refuses the request: the request layer has
   * already shown the reason.
   */
  failure?: FailureText
  /** Shown in place of the data when loading fails without a network. */
  offlineText?: string
  /** Shows no toast when loading fails: the page shows the loader's `failure` itself. */
  silent?: boolean
  /**
   * Covers the page with a waiting layer and this text while loading is slow. A function is told whether more data of
   * the same query are being loaded; if it returns null, no layer is shown.
   */
  waiting?: string | ((extending: boolean) => string | null)
  /** Label of failures in the log; null doesn't log them. */
  logLabel?: string | number | null
  /**
   * Sends a new request only after the outdated one has ended. If the outdated request fails, the new one isn't sent
   * and counts as failed, too.
   */
  oneAtATime?: boolean
}

export interface LoaderOptions<Query, Data> extends LoadingOptions {
  /**
   * Returns the user's choices, such as tab, filters and search. Whenever they change, the data are loaded again. Null
   * loads nothing.
   */
  query?: () => Query | null
  /** Must read the user's choices from `query`: the page's own variables may already hold newer ones. */
  load: (query: Query) => Promise<Data>
  /** Events by which other pages ask for a reload. */
  reloadOn?: readonly EventName[]
  /**
   * Keeps the old data visible until the result of a new search arrives. If the query has other fields too, give the
   * name of the search field: the old data then disappear when another field changes.
   */
  keepWhileSearching?: boolean | (keyof Query & string)
  /** Removes the old data when they can't be loaded again. */
  clearOnFailure?: boolean
  /** Makes the data deeply reactive, for pages that change them in place. */
  deeplyReactive?: boolean
}

export interface Loader<Data> {
  /** Undefined until the current query has its response, unless older data are kept during a search. */
  readonly data: Data | undefined
  readonly loading: boolean
  /** The data still belong to the previous search. They can be read, but taps on them must be ignored. */
  readonly outdated: boolean
  /** Why the last request failed; empty when it didn't. */
  readonly failure: string
  /** Loads the data again; the old ones stay until the response arrives. */
  reload(): void
  /** Repeats this loader's last request, and every failed request of the other loaders on the page. */
  retry(): void
}

/** A loader whose data can be extended and changed after loading. */
export interface GrowingLoader<Query, Data> extends Loader<Data> {
  readonly extending: boolean
  /**
   * Loads more data for the same query and joins them to the old ones. Does nothing during a request or after a failed
   * reload.
   */
  extend<More>(load: (query: Query) => Promise<More>, join: (data: Data, more: More) => Data): void
  change(edit: (data: Data) => Data): void
}

/** Whether the old data stay visible while the changed query loads. */
function isSearch<Query>(
  keep: LoaderOptions<Query, unknown>['keepWhileSearching'],
  before: Query | null,
  now: Query,
): boolean {
  if (typeof keep !== 'string' || !before) return keep === true
  return Object.keys(now as object).every(
    (name) => name === keep || now[name as keyof Query] === before[name as keyof Query],
  )
}

function coverWhile(loading: Ref<boolean>, waiting: (extending: boolean) => string | null, extending: Ref<boolean>) {
  watch(
    loading,
    (_, __, onCleanup) => {
      if (!loading.value) return
      const text = waiting(extending.value)
      if (text !== null) void runWithWaitingLayer(() => new Promise<void>(onCleanup), text)
    },
    { flush: 'sync' },
  )
}

/** Functions that repeat the failed requests of all loaders. A web view shows one page, so all belong to that page. */
const failedRequests = new Set<() => void>()

/** Sends requests and uses only the result of the newest one. */
function useRequests(
  { failure: words, offlineText = NO_NETWORK_TEXT, silent, waiting, logLabel, oneAtATime }: LoadingOptions,
  extending: Ref<boolean>,
) {
  const loading = ref(false)
  const failure = ref('')
  let wasRefused = false
  let newest = 0
  let running: Promise<unknown> | null = null
  let repeat = () => {}
  const scope = getCurrentScope()
  if (waiting !== undefined)
    coverWhile(loading, (isMore) => (typeof waiting === 'string' ? waiting : waiting(isMore)), extending)

  function fail(error: unknown) {
    const message = failureText(words ?? textUnlessRefused(FAILURE), error)
    const refusal = refusalOf(error)
    wasRefused = refusal !== null
    const reason = error instanceof UserError ? error.message : refusal?.Msg
    failure.value = reason || (isOffline() ? offlineText : message || FAILURE)
    if (message && !silent) shell.toast(message)
    if (logLabel !== null) logFailure(error, logLabel)
  }

  async function request<Answer>(load: () => Promise<Answer>, take: (answer: Answer) => void, lose = () => {}) {
    const turn = ++newest
    loading.value = true
    failure.value = ''
    failedRequests.delete(repeat)
    repeat = () => void request(load, take, lose)
    try {
      if (running) await (oneAtATime ? running : Promise.race([running.catch(() => undefined), pause(PATIENCE)]))
      if (turn !== newest) return
      const answer = load()
      running = answer
      void answer
        .catch(() => undefined)
        .then(() => {
          if (running === answer) running = null
        })
      const value = await answer
      if (turn === newest) take(value)
    } catch (error) {
      if (turn === newest) {
        if (scope?.active) failedRequests.add(repeat)
        fail(error)
        lose()
      }
    }
    if (turn === newest) loading.value = false
  }

  function drop() {
    newest++
    loading.value = false
    failure.value = ''
    failedRequests.delete(repeat)
  }

  function retry() {
    for (const again of new Set([repeat, ...failedRequests])) again()
  }
  onScopeDispose(() => failedRequests.delete(repeat), true)
  if (scope)
    useReconnection(() => {
      if (failure.value && !wasRefused) repeat()
    })

  return { loading, failure, request, drop, retry }
}

/** Loads a page's data, again whenever the query changes or `reload` is called. Only the newest request counts. */
export function useLoader<Query, Data>(options: LoaderOptions<Query, Data>): GrowingLoader<Query, Data> {
  const { load, reloadOn = [], keepWhileSearching = false, clearOnFailure = false, deeplyReactive = false } = options
  const extending = ref(false)
  const { loading, failure, request, drop, retry } = useRequests(options, extending)
  const query = computed(options.query ?? (() => undefined as Query))
  const reloads = ref(0)
  const data: ShallowRef<Data | undefined> = deeplyReactive ? ref() : shallowRef()
  const outdated = ref(false)

  function take(answer: Data | undefined) {
    data.value = answer
    outdated.value = false
  }

  watch(
    [query, reloads] as const,
    ([chosen], [before]) => {
      extending.value = false
      if (chosen === null || (chosen !== before && !isSearch(keepWhileSearching, before ?? null, chosen)))
        take(undefined)
      else if (chosen !== before) outdated.value = data.value !== undefined
      if (chosen === null) drop()
      else
        void request(
          () => load(chosen),
          take,
          () => {
            if (clearOnFailure) take(undefined)
          },
        )
    },
    { immediate: true },
  )

  const reload = () => {
    reloads.value++
  }
  for (const event of reloadOn) useEvent(event, reload)

  return {
    get data() {
      return data.value
    },
    get loading() {
      return loading.value
    },
    get extending() {
      return loading.value && extending.value
    },
    get outdated() {
      return outdated.value
    },
    get failure() {
      return failure.value
    },
    reload,
    retry,
    extend(more, join) {
      const chosen = query.value
      if (loading.value || chosen === null || data.value === undefined) return
      // After a failed reload no further data are loaded: `retry` would repeat this request instead of the reload.
      if (failure.value && !extending.value) return
      extending.value = true
      void request(
        () => more(chosen),
        (answer) => {
          data.value = join(data.value!, answer)
        },
      )
    },
    change(edit) {
      if (data.value !== undefined) data.value = edit(data.value)
    },
  }
}

/** Whether the data may be outdated, because they are being loaded again or a reload has failed. */
export const mayDataBeOutdated = ({ data, loading, failure }: Pick<Loader<unknown>, 'data' | 'loading' | 'failure'>) =>
  data !== undefined && (loading || failure !== '')

/** Resolves as soon as `holds` returns true; it must read reactive values. */
export async function waitUntilTrue(holds: () => boolean): Promise<void> {
  if (!holds()) await new Promise<unknown>((resolve) => watch(holds, resolve, { once: true }))
}

/**
 * Waits for a loader's data, for example if the user taps before they arrive. Repeats a failed request first. Returns
 * undefined if loading fails.
 */
export async function waitForLoaderData<Data>(loader: Loader<Data>): Promise<Data | undefined> {
  if (loader.data === undefined && !loader.loading) loader.retry()
  await waitUntilTrue(() => !loader.loading)
  return loader.data
}

import { computed, getCurrentScope, onScopeDispose, type Ref, ref, shallowRef, type ShallowRef, watch } from 'vue'
import { shell } from '@shell'
import { type EventName, useEvent } from '@/app/events'
import { logFailure } from '@/app/failureLog'
import { isOffline } from '@/app/online'
import { refusalOf } from '@/app/request'
import { whileWaiting } from '@/native/waiting'
import { pause } from '@/utils/pause'
import { UserError } from '@/utils/userError'
import { failureText, type FailureText, unlessRefused } from '../failure'

/** How long an overtaken request may hold up the newest one, in ms. */
const PATIENCE = 400

const FAILURE = '获取数据失败'
export const NO_NETWORK = '当前无可用网络'

/** What differs from page to page in how a request is waited for, and how its failure is told. */
export interface Manners {
  /** What the user reads when the data didn't come; at most pages a refusal speaks for itself. */
  failure?: FailureText
  /** What stands in place of the data without a network, where the page knows more than that there is none. */
  offline?: string
  /** No message comes up over the page, which tells the failure in place, in these words. */
  silent?: boolean
  /**
   * Covers the page, under this text, while an answer is slow; null leaves the page free. A function hears whether more
   * of the same is awaited.
   */
  waiting?: string | ((extending: boolean) => string | null)
  /** Where the page is in its work, for the error log; null keeps out of the log what nobody would miss. */
  line?: string | number | null
  /**
   * However slow an overtaken request is, the newest one waits for its end, and fails with it: the server never has two
   * of them at once.
   */
  inTurn?: boolean
}

export interface LoaderOptions<Query, Data> extends Manners {
  /**
   * What the user has chosen: tab, period, filters, search. Whenever a value that it reads changes, the loader loads
   * anew. Null while there is nothing to ask for yet.
   */
  query?: () => Query | null
  /** Ask for what the given query names; a value read elsewhere may belong to another choice by then. */
  load: (query: Query) => Promise<Data>
  /** Events by which other pages ask for a reload. */
  reloadOn?: readonly EventName[]
  /**
   * The data of the earlier choice stay in sight until the newest has its own: for a search while typing. With other
   * choices in the query, name it: rows never stand below a tab or filter that isn't theirs.
   */
  keep?: boolean | (keyof Query & string)
  /** What is in sight goes when it can't be loaded anew. */
  forget?: boolean
  /** The page changes the data in place, and everything that shows them follows. */
  live?: boolean
}

export interface Loader<Data> {
  /** Undefined until the newest choice has its answer. */
  readonly data: Data | undefined
  readonly loading: boolean
  /** The data are still those of the search before: they can be read, but a tap on them would be meant for others. */
  readonly outdated: boolean
  /** Why the last request failed; empty when it didn't. */
  readonly failure: string
  /** Asks anew for the same choice; the data stay until the answer is there. */
  reload(): void
  /** Repeats this loader's last request, and every failed request of the other loaders on the page. */
  retry(): void
}

/** For what grows and changes after it was loaded. */
export interface GrowingLoader<Query, Data> extends Loader<Data> {
  readonly extending: boolean
  /** Asks for more of the same choice; does nothing while a request runs, or after a reload that failed. */
  extend<More>(load: (query: Query) => Promise<More>, join: (data: Data, more: More) => Data): void
  change(edit: (data: Data) => Data): void
}

/** Whether nothing but the search has changed. */
function isSearch<Query>(keep: LoaderOptions<Query, unknown>['keep'], before: Query | null, now: Query): boolean {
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
      if (text !== null) void whileWaiting(() => new Promise<void>(onCleanup), text)
    },
    { flush: 'sync' },
  )
}

/** Repeats a loader's failed request, one function for each. A web view shows one page, so all belong to it. */
const failedRequests = new Set<() => void>()

/** Runs one request at a time; what an overtaken one brings is dropped. */
function useRequests(
  { failure: words, offline = NO_NETWORK, silent, waiting, line, inTurn }: Manners,
  extending: Ref<boolean>,
) {
  const loading = ref(false)
  const failure = ref('')
  let newest = 0
  let running: Promise<unknown> | null = null
  let repeat = () => {}
  const scope = getCurrentScope()
  if (waiting !== undefined)
    coverWhile(loading, (isMore) => (typeof waiting === 'string' ? waiting : waiting(isMore)), extending)

  function fail(error: unknown) {
    const message = failureText(words ?? unlessRefused(FAILURE), error)
    const reason = error instanceof UserError ? error.message : refusalOf(error)?.Msg
    failure.value = reason || (isOffline() ? offline : message || FAILURE)
    if (message && !silent) shell.toast(message)
    if (line !== null) logFailure(error, line)
  }

  async function request<Answer>(load: () => Promise<Answer>, take: (answer: Answer) => void, lose = () => {}) {
    const turn = ++newest
    loading.value = true
    failure.value = ''
    failedRequests.delete(repeat)
    repeat = () => void request(load, take, lose)
    try {
      if (running) await (inTurn ? running : Promise.race([running.catch(() => undefined), pause(PATIENCE)]))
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

  return { loading, failure, request, drop, retry }
}

/** Loads what a page shows: at once, when the user's choice changes, and on demand. The newest choice wins. */
export function useLoader<Query, Data>(options: LoaderOptions<Query, Data>): GrowingLoader<Query, Data> {
  const { load, reloadOn = [], keep = false, forget = false, live = false } = options
  const extending = ref(false)
  const { loading, failure, request, drop, retry } = useRequests(options, extending)
  const query = computed(options.query ?? (() => undefined as Query))
  const wishes = ref(0)
  const data: ShallowRef<Data | undefined> = live ? ref() : shallowRef()
  const outdated = ref(false)

  function take(answer: Data | undefined) {
    data.value = answer
    outdated.value = false
  }

  watch(
    [query, wishes] as const,
    ([chosen], [before]) => {
      extending.value = false
      if (chosen === null || (chosen !== before && !isSearch(keep, before ?? null, chosen))) take(undefined)
      else if (chosen !== before) outdated.value = data.value !== undefined
      if (chosen === null) drop()
      else
        void request(
          () => load(chosen),
          take,
          () => {
            if (forget) take(undefined)
          },
        )
    },
    { immediate: true },
  )

  const reload = () => {
    wishes.value++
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
      // What is in sight could not be loaded anew: more of it would put the other try out of reach.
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

/** The data are being loaded anew, or could not be: whoever leaves now can't tell what has become of them. */
export const isUncertain = ({ data, loading, failure }: Pick<Loader<unknown>, 'data' | 'loading' | 'failure'>) =>
  data !== undefined && (loading || failure !== '')

/** Settles as soon as that holds. */
export async function until(holds: () => boolean): Promise<void> {
  if (!holds()) await new Promise<unknown>((resolve) => watch(holds, resolve, { once: true }))
}

/** For a tap that may come before the data: undefined when they don't come. What has failed is asked for again. */
export async function awaited<Data>(loader: Loader<Data>): Promise<Data | undefined> {
  if (loader.data === undefined && !loader.loading) loader.retry()
  await until(() => !loader.loading)
  return loader.data
}

import { shallowRef, watch } from 'vue'
import { shell } from '@shell'
import { isOffline } from '@/app/online'
import { failureText } from '@/components/failure'
import { type Loader, type LoaderOptions, useLoader } from '@/components/list'
import { UserError } from '@/utils/userError'

/** What stands under a period, a range or an order that the user chooses. */
export interface Chosen<Choice, Data> extends Loader<Data> {
  /** That of the data in sight; while others are awaited, theirs. */
  readonly choice: Choice
  /** Asks anew also for what is chosen already. */
  choose(choice: Choice): void
}

interface Source<Choice, Data> extends Pick<LoaderOptions<Choice, Data>, 'failure' | 'waiting' | 'line' | 'reloadOn'> {
  start: Choice
  load: (choice: Choice) => Promise<Data>
  /** There is nothing that could be asked for. */
  isIdle?: boolean
  /** Without a network the page says so and asks for nothing: always, or until it has something to show. */
  needsNetwork?: boolean | 'first'
  /** When the page opens without a network, another part of it says so. */
  isSecond?: boolean
}

export function useChoice<Choice, Data>(source: Source<Choice, Data>): Chosen<Choice, Data> {
  const { start, load, isIdle, needsNetwork = true, isSecond, failure = '获取数据失败', ...manners } = source
  const wanted = shallowRef({ choice: start, isFirst: true })
  let hasShown = false
  const loader = useLoader({
    ...manners,
    keep: true,
    query: () => (isIdle ? null : wanted.value),
    async load({ choice }) {
      if ((needsNetwork === 'first' ? !hasShown : needsNetwork) && isOffline()) throw new UserError('当前无可用网络')
      const data = await load(choice)
      hasShown = true
      return { choice, data }
    },
    failure: (error) =>
      error instanceof UserError
        ? isSecond && wanted.value.isFirst
          ? undefined
          : error.message
        : failureText(failure, error),
  })
  return {
    get choice() {
      return loader.loading || !loader.data ? wanted.value.choice : loader.data.choice
    },
    get data() {
      return loader.data?.data
    },
    get loading() {
      return loader.loading
    },
    /** After a failure the choice is again that of the data. */
    get outdated() {
      return loader.loading && loader.outdated
    },
    get failure() {
      return loader.failure
    },
    reload: loader.reload,
    retry: loader.retry,
    choose(choice) {
      wanted.value = { choice, isFirst: false }
    },
  }
}

/** Something that has figures, or stands for others that have. */
export interface FigureLine<Row> {
  title: string
  values: readonly (number | string | null)[]
  row: Row
  /** What unfolds below it. */
  parts?: FigureLine<Row>[]
}

export interface Figures<Row> {
  totals: readonly (number | string)[]
  lines: FigureLine<Row>[]
}

export type FigureSource<Choice, Row> = Chosen<Choice, Figures<Row>>

/** The list of a page with its totals. `empty` comes up where there is nothing. */
export function useFigures<Choice, Row>({
  empty,
  ...source
}: Source<Choice, Figures<Row>> & { empty?: string }): FigureSource<Choice, Row> {
  const figures = useChoice({ waiting: '', ...source })
  watch(
    () => figures.data,
    (data) => {
      if (empty && data && !data.lines.length) shell.toast(empty)
    },
  )
  return figures
}

import { shallowRef, watch } from 'vue'
import { shell } from '@shell'
import { isOffline } from '@/app/online'
import { failureText } from '@/components/failure'
import { type Loader, type LoaderOptions, useLoader } from '@/components/list'
import { UserError } from '@/utils/userError'

/** Data that are loaded for the user's choice, such as a period or an order. */
export interface ChoiceLoader<Choice, Data> extends Loader<Data> {
  /** The newest choice. If its data couldn't be loaded and older data are still shown, the choice of the older data. */
  readonly choice: Choice
  /** Loads the data for this choice, even if it is chosen already. */
  choose(choice: Choice): void
}

interface Source<Choice, Data> extends Pick<
  LoaderOptions<Choice, Data>,
  'failure' | 'waiting' | 'logLabel' | 'reloadOn'
> {
  start: Choice
  load: (choice: Choice) => Promise<Data>
  /** Loads nothing: the page was opened without the id that the request needs. */
  isIdle?: boolean
  /**
   * Without a network a message is shown and no request is sent. With 'first' this applies only until data have been
   * loaded once.
   */
  needsNetwork?: boolean | 'first'
  /**
   * Shows no toast about a missing network until the user has made a choice: another part of the page already tells him
   * about the network.
   */
  isQuietAtFirst?: boolean
}

export function useChoiceLoader<Choice, Data>(source: Source<Choice, Data>): ChoiceLoader<Choice, Data> {
  const { start, load, isIdle, needsNetwork = true, isQuietAtFirst, failure = '获取数据失败', ...manners } = source
  const chosen = shallowRef({ choice: start, isFirst: true })
  let hasShown = false
  const loader = useLoader({
    ...manners,
    keepWhileSearching: true,
    query: () => (isIdle ? null : chosen.value),
    async load({ choice }) {
      if ((needsNetwork === 'first' ? !hasShown : needsNetwork) && isOffline()) throw new UserError('当前无可用网络')
      const data = await load(choice)
      hasShown = true
      return { choice, data }
    },
    failure: (error) =>
      error instanceof UserError
        ? isQuietAtFirst && chosen.value.isFirst
          ? undefined
          : error.message
        : failureText(failure, error),
  })
  return {
    get choice() {
      return loader.loading || !loader.data ? chosen.value.choice : loader.data.choice
    },
    get data() {
      return loader.data?.data
    },
    get loading() {
      return loader.loading
    },
    /** False after a failure: `choice` is then the choice of the visible data. */
    get outdated() {
      return loader.loading && loader.outdated
    },
    get failure() {
      return loader.failure
    },
    reload: loader.reload,
    retry: loader.retry,
    choose(choice) {
      chosen.value = { choice, isFirst: false }
    },
  }
}

/** A name with its figures, such as a region or a project. */
export interface FigureLine<Row> {
  title: string
  values: readonly (number | string | null)[]
  row: Row
  /** The lines that the user can unfold below this one. */
  parts?: FigureLine<Row>[]
}

export interface ReportTotalsAndLines<Row> {
  totals: readonly (number | string)[]
  lines: FigureLine<Row>[]
}

export type ReportFiguresLoader<Choice, Row> = ChoiceLoader<Choice, ReportTotalsAndLines<Row>>

/** Loads the totals and lines of a report page. If there are no lines, the user gets the message `empty`. */
export function useReportFigures<Choice, Row>({
  empty,
  ...source
}: Source<Choice, ReportTotalsAndLines<Row>> & { empty?: string }): ReportFiguresLoader<Choice, Row> {
  const figures = useChoiceLoader({ waiting: '', ...source })
  watch(
    () => figures.data,
    (data) => {
      if (empty && data && !data.lines.length) shell.toast(empty)
    },
  )
  return figures
}

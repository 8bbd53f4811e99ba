import { type Ref, ref, shallowRef } from 'vue'
import { isOffline, throwIfOffline } from '@/app/online'
import { type PeriodNameOrAll, periodRequestFields } from '@/components/dashboard'
import { type Loader, useLoader } from '@/components/list'
import type { FigureFields, FigureFilter } from '@/services/designFigures'

export const BUTTON_PERIODS: readonly PeriodNameOrAll[] = ['上一年', '本年']
export const MENU_PERIODS: readonly PeriodNameOrAll[] = ['上月', '本月', '上季度', '本季度']
export const ALL_TIME: PeriodNameOrAll = '全部'

export interface BoardFigures<Answer> {
  readonly term: Ref<PeriodNameOrAll>
  readonly loader: Loader<Answer>
  choose(term: PeriodNameOrAll): void
}

/**
 * Loads figures for a period that the user can change. If the page opens without a network, a notice replaces them and
 * no request is sent.
 */
export function useBoardFigures<Answer>(
  load: (fields: FigureFields) => Promise<Answer>,
  fixed: Partial<FigureFilter> = {},
  start: PeriodNameOrAll = '本年',
): BoardFigures<Answer> {
  const term = ref<PeriodNameOrAll>(start)
  /** The dates of the periods, fixed when the page opens: so all of its figures stay comparable after midnight. */
  const spans = new Map(
    [...BUTTON_PERIODS, ...MENU_PERIODS, ALL_TIME].map((each) => [each, periodRequestFields(each, null)]),
  )
  const filterOf = (chosen: PeriodNameOrAll): FigureFilter => ({ ...fixed, ...spans.get(chosen)! })
  const first = filterOf(start)
  const filter = shallowRef(first)
  /**
   * The page has opened without a network, and the user hasn't chosen a period yet. The page itself shows one message
   * for all figures.
   */
  const isUnasked = () => filter.value === first && isOffline()
  return {
    term,
    loader: useLoader({
      query: () => filter.value,
      async load(PostContent) {
        if (isUnasked()) throwIfOffline()
        return load({ PostContent })
      },
      keepWhileSearching: true,
      failure: () => (isUnasked() ? undefined : '获取数据失败'),
    }),
    choose(chosen) {
      term.value = chosen
      filter.value = filterOf(chosen)
    },
  }
}

import { type Ref, ref, shallowRef } from 'vue'
import { isOffline, throwIfOffline } from '@/app/online'
import { type PeriodNameOrAll, periodRequestFields } from '@/components/dashboard'
import { type Loader, useLoader } from '@/components/list'
import type { DesignFigureRequest, DesignFigureFilter } from '@/services/designFigures'

export const BOARD_PERIOD_BUTTONS: readonly PeriodNameOrAll[] = ['上一年', '本年']
export const BOARD_PERIOD_MENU: readonly PeriodNameOrAll[] = ['上月', '本月', '上季度', '本季度']
export const ALL_TIME_PERIOD: PeriodNameOrAll = '全部'

export interface BoardFiguresOfPeriod<Answer> {
  readonly term: Ref<PeriodNameOrAll>
  readonly loader: Loader<Answer>
  choose(term: PeriodNameOrAll): void
}

/**
 * Loads figures for a period that the user can change. If the page opens without a network, a notice replaces them and
 * no request is sent.
 */
export function useBoardFiguresOfPeriod<Answer>(
  load: (fields: DesignFigureRequest) => Promise<Answer>,
  fixed: Partial<DesignFigureFilter> = {},
  start: PeriodNameOrAll = '本年',
): BoardFiguresOfPeriod<Answer> {
  const term = ref<PeriodNameOrAll>(start)
  /** The dates of the periods, fixed when the page opens: so all of its figures stay comparable after midnight. */
  const spans = new Map(
    [...BOARD_PERIOD_BUTTONS, ...BOARD_PERIOD_MENU, ALL_TIME_PERIOD].map((each) => [
      each,
      periodRequestFields(each, null),
    ]),
  )
  const filterOf = (chosen: PeriodNameOrAll): DesignFigureFilter => ({ ...fixed, ...spans.get(chosen)! })
  const first = filterOf(start)
  const filter = shallowRef(first)
  /**
   * True while a figure shows no error of its own: there is no network, and the user hasn't chosen a period yet. The
   * page shows one message for all figures.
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

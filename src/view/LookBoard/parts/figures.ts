import { type Ref, ref, shallowRef } from 'vue'
import { isOffline, throwIfOffline } from '@/app/online'
import { type AnyTerm, spanOf } from '@/components/dashboard'
import { type Loader, useLoader } from '@/components/list'
import type { FigureFields, FigureFilter } from '@/services/designFigures'

export const TERMS: readonly AnyTerm[] = ['上一年', '本年']
export const MORE_TERMS: readonly AnyTerm[] = ['上月', '本月', '上季度', '本季度']
export const ALL: AnyTerm = '全部'

export interface Figures<Answer> {
  readonly term: Ref<AnyTerm>
  readonly loader: Loader<Answer>
  choose(term: AnyTerm): void
}

/**
 * Loads figures for a period that the user can change. If the page opens without a network, a notice replaces them and
 * no request is sent.
 */
export function useFigures<Answer>(
  load: (fields: FigureFields) => Promise<Answer>,
  fixed: Partial<FigureFilter> = {},
  start: AnyTerm = '本年',
): Figures<Answer> {
  const term = ref<AnyTerm>(start)
  /** The dates of the periods, fixed when the page opens: so all of its figures stay comparable after midnight. */
  const spans = new Map([...TERMS, ...MORE_TERMS, ALL].map((each) => [each, spanOf(each, null)]))
  const filterOf = (chosen: AnyTerm): FigureFilter => ({ ...fixed, ...spans.get(chosen)! })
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
      keep: true,
      failure: () => (isUnasked() ? undefined : '获取数据失败'),
    }),
    choose(chosen) {
      term.value = chosen
      filter.value = filterOf(chosen)
    },
  }
}

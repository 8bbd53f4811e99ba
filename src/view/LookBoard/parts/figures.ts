import { type Ref, ref, shallowRef } from 'vue'
import { isOffline, needNetwork } from '@/app/online'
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
 * Figures with a period of their own. Without a network nothing is asked for until somebody chooses a period, and they say so
 * in their place.
 */
export function useFigures<Answer>(
  load: (fields: FigureFields) => Promise<Answer>,
  fixed: Partial<FigureFilter> = {},
  start: AnyTerm = '本年',
): Figures<Answer> {
  const term = ref<AnyTerm>(start)
  /** As the periods were when the page opened, so that its figures stay comparable over midnight. */
  const spans = new Map([...TERMS, ...MORE_TERMS, ALL].map((each) => [each, spanOf(each, null)]))
  const filterOf = (chosen: AnyTerm): FigureFilter => ({ ...fixed, ...spans.get(chosen)! })
  const first = filterOf(start)
  const filter = shallowRef(first)
  /** Nobody has asked for these: that there is no network, the page says once for all of them. */
  const isUnasked = () => filter.value === first && isOffline()
  return {
    term,
    loader: useLoader({
      query: () => filter.value,
      async load(PostContent) {
        if (isUnasked()) needNetwork()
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

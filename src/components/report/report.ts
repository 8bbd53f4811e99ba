import { computed, ref } from 'vue'
import { useRoute } from 'vue-router'
import { EventUtil, useEvent } from '@/app/events'
import { useLoader } from '@/components/list'
import { type QuickFilterPeriod, type QuickPeriodKind, createQuickPeriods } from '@/components/QuickFilterTime/periods'
import { NativeUtil } from '@/native'
import { NULL_QUERY_VALUE, useQuery } from '@/router/query'
import type { ReportPeriod } from '@/services/reports/statistics'
import { TEXT_COLOR } from '@/style/colors'
import type { QueryValue } from '@/utils/addresses'

/** Returns the period in the page's address. Without one, and at the top level of a report, returns `start`. */
function usePeriod(start: QuickFilterPeriod, isTop: boolean) {
  const { StartTime, EndTime } = useQuery({ StartTime: 'text', EndTime: 'text' })
  const { index } = useRoute().query
  if (isTop) return ref<QuickFilterPeriod>({ ...start })
  // A range of freely chosen days has no kind.
  const kind = index === NULL_QUERY_VALUE ? null : ((Number(index) || start.index) as QuickPeriodKind)
  return ref<QuickFilterPeriod>(StartTime && EndTime ? { index: kind, StartTime, EndTime } : { ...start })
}

const closeCross = { content: '\uE61C', label: '关闭报表', config: { size: '20px', color: TEXT_COLOR } }

/**
 * Sets up the title bar of a report page. Its button closes all levels of the report: every open page whose address
 * contains `family`.
 */
export function useReportTitleBar(family: string) {
  const { title } = useQuery({ title: 'text' })
  if (title) NativeUtil.setNativeTitleText(title)
  NativeUtil.setOtherButton([closeCross])
  useEvent(EventUtil.ENUMS.OTHER_BUTTON, () => NativeUtil.removePageIncludeValueHandle(family))
}

/**
 * The state of a report page. With `isTop` it always begins with the period `start`, otherwise with the period in the
 * page's address, if there is one.
 */
export function useReportPage(
  family: string,
  { start = createQuickPeriods()[0]!, isTop = false }: { start?: QuickFilterPeriod; isTop?: boolean } = {},
) {
  useReportTitleBar(family)
  const period = usePeriod(start, isTop)
  const span = computed((): ReportPeriod => ({
    // The server expects the spaces at the end.
    StartTime: `${period.value.StartTime} 00:00:00 `,
    EndTime: `${period.value.EndTime} 23:59:59 `,
  }))

  return {
    get period() {
      return period.value
    },
    show(chosen: QuickFilterPeriod) {
      period.value = chosen
    },
    /**
     * Creates a loader for a table of the chosen period. `query` returns the other fields of the request, or null while
     * the table is hidden.
     */
    table<Query extends object, Data>(query: () => Query | null, load: (query: ReportPeriod & Query) => Promise<Data>) {
      return useLoader({
        query: () => {
          const rest = query()
          return rest && { ...span.value, ...rest }
        },
        load,
        silent: true,
      })
    },
    open(route: string, query: Record<string, QueryValue>) {
      const { StartTime, EndTime, index } = period.value
      NativeUtil.openPage(route, { ...query, StartTime, EndTime, index: index ?? NULL_QUERY_VALUE })
    },
  }
}

export type Report = ReturnType<typeof useReportPage>

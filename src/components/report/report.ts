import { computed, ref } from 'vue'
import { useRoute } from 'vue-router'
import { EventUtil, useEvent } from '@/app/events'
import { useLoader } from '@/components/list'
import { type Period, type PeriodKind, quickPeriods } from '@/components/QuickFilterTime/periods'
import { NativeUtil } from '@/native'
import { NOTHING as FREE, useQuery } from '@/router/query'
import type { ReportSpan } from '@/services/reports/statistics'
import { INK } from '@/style/colors'
import type { QueryValue } from '@/utils/addresses'

/** The level above hands its period down; whoever opens the page without one sees `start`. */
function usePeriod(start: Period, isTop: boolean) {
  const { StartTime, EndTime } = useQuery({ StartTime: 'text', EndTime: 'text' })
  const { index } = useRoute().query
  if (isTop) return ref<Period>({ ...start })
  // The free range has no number of its own.
  const kind = index === FREE ? null : ((Number(index) || start.index) as PeriodKind)
  return ref<Period>(StartTime && EndTime ? { index: kind, StartTime, EndTime } : { ...start })
}

const closeCross = { content: '\uE61C', label: '关闭报表', config: { size: '20px', color: INK } }

/**
 * The title bar of a page of statistics. Its button closes all levels: every open page whose address holds the
 * `family`'s word.
 */
export function useReportBar(family: string) {
  const { title } = useQuery({ title: 'text' })
  if (title) NativeUtil.setNativeTitleText(title)
  NativeUtil.setOtherButton([closeCross])
  useEvent(EventUtil.ENUMS.OTHER_BUTTON, () => NativeUtil.removePageIncludeValueHandle(family))
}

/** A page of statistics for a period, which hands it down to the next level. Nobody hands one to the group's, at the top. */
export function useReport(
  family: string,
  { start = quickPeriods()[0]!, isTop = false }: { start?: Period; isTop?: boolean } = {},
) {
  useReportBar(family)
  const period = usePeriod(start, isTop)
  const span = computed((): ReportSpan => ({
    // The server expects the blanks at the end.
    StartTime: `${period.value.StartTime} 00:00:00 `,
    EndTime: `${period.value.EndTime} 23:59:59 `,
  }))

  return {
    get period() {
      return period.value
    },
    show(chosen: Period) {
      period.value = chosen
    },
    /** Loads what stands in a table for the period; `query` names the rest, or is null while the table is hidden. */
    table<Query extends object, Data>(query: () => Query | null, load: (query: ReportSpan & Query) => Promise<Data>) {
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
      NativeUtil.openPage(route, { ...query, StartTime, EndTime, index: index ?? FREE })
    },
  }
}

export type Report = ReturnType<typeof useReport>

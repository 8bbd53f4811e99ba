import { ref, shallowRef } from 'vue'
import { logFailure } from '@/app/failureLog'
import { isOffline } from '@/app/online'
import type { PeriodNameOrAll } from '@/components/dashboard'
import { NO_NETWORK_TEXT } from '@/components/list/loader'

/**
 * Figures for one period, each loaded by a request of its own. A failure is shown only for figures that have never been
 * loaded. Otherwise the old figures stay, together with their period.
 */
export function useProblemStatsOfPeriod<Data>(
  first: PeriodNameOrAll,
  ...requests: readonly ((term: PeriodNameOrAll) => Promise<Data>)[]
) {
  const term = ref(first)
  const data = shallowRef<(Data | undefined)[]>()
  const loading = ref(false)
  const failure = ref('')
  let shown = first
  let newest = 0

  async function load(): Promise<void> {
    const turn = ++newest
    const requestedTerm = term.value
    loading.value = true
    failure.value = ''
    const answers = await Promise.allSettled(requests.map((request) => request(requestedTerm)))
    const failures = answers.filter(({ status }) => status === 'rejected') as PromiseRejectedResult[]
    for (const { reason } of failures) logFailure(reason, 'problems')
    if (turn !== newest) return
    loading.value = false
    if (failures.length && requestedTerm !== shown && data.value) {
      term.value = shown
      return
    }
    shown = requestedTerm
    const figures = answers.map((answer, place) => (answer.status === 'fulfilled' ? answer.value : data.value?.[place]))
    const missing = figures.filter((figure) => figure === undefined).length
    if (missing < figures.length) data.value = figures
    failure.value = !missing ? '' : isOffline() ? NO_NETWORK_TEXT : '获取数据失败'
  }

  return {
    get term() {
      return term.value
    },
    set term(next) {
      term.value = next
    },
    get data() {
      return data.value
    },
    get loading() {
      return loading.value
    },
    outdated: false,
    get failure() {
      return failure.value
    },
    load,
    reload: () => void load(),
    retry: () => void load(),
  }
}

import { ref, shallowRef } from 'vue'
import { logFailure } from '@/app/failureLog'
import type { AnyTerm } from '@/components/dashboard'

/**
 * Figures that stand under one period, each from a request of its own. Nobody hears of a failure: what is in sight
 * stays, and under its own period.
 */
export function useSection<Data>(first: AnyTerm, ...requests: readonly ((term: AnyTerm) => Promise<Data>)[]) {
  const term = ref(first)
  const data = shallowRef<(Data | undefined)[]>()
  const loading = ref(false)
  let shown = first
  let newest = 0

  async function load(): Promise<void> {
    const turn = ++newest
    const wanted = term.value
    loading.value = true
    const answers = await Promise.allSettled(requests.map((request) => request(wanted)))
    const failures = answers.filter(({ status }) => status === 'rejected') as PromiseRejectedResult[]
    for (const { reason } of failures) logFailure(reason, 'problems')
    if (turn !== newest) return
    loading.value = false
    if (failures.length && wanted !== shown && data.value) {
      term.value = shown
      return
    }
    shown = wanted
    data.value = answers.map((answer, place) => (answer.status === 'fulfilled' ? answer.value : data.value?.[place]))
  }

  return {
    get term() { return term.value },
    set term(next) { term.value = next },
    get data() { return data.value },
    get loading() { return loading.value },
    outdated: false,
    failure: '',
    load,
    reload: () => void load(),
    retry: () => void load(),
  }
}

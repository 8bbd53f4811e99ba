import { shallowRef } from 'vue'
import type { Form } from './form'

type Work = () => Promise<void>

/** Of several buttons at the foot of a form, each shows its own work alone. */
export function useOwnWork(form: Pick<Form<object>, 'busy'>) {
  const running = shallowRef<Work>()
  return {
    isRunning: (work: Work) => form.busy && running.value === work,
    async run(work: Work) {
      if (form.busy) return
      running.value = work
      await work()
      running.value = undefined
    },
  }
}

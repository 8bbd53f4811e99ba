import { shallowRef } from 'vue'
import type { Form } from './form'

type Work = () => Promise<void>

/**
 * For forms with several buttons: tells which one the user has tapped, so that only that button shows a loading sign.
 */
export function useTappedButton(form: Pick<Form<object>, 'busy'>) {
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

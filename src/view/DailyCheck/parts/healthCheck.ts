import { ref } from 'vue'
import { shell } from '@shell'
import { unlessRefused } from '@/components/form'
import { useTasks } from '@/components/form/tasks'
import { whileWaiting } from '@/components/waiting'
import { type Detection, detectionChecks } from '@/services/epidemicPrevention'
import { Utils } from '@/utils'
import { findMistake } from '@/utils/mistakes'

/** A check that is being entered, in a dialog that stays until the server has taken it. */
export function useHealthCheck<Check extends Detection, Answer>(
  send: (check: Check) => Promise<Answer>, sent: (answer: Answer, check: Check) => void,
) {
  const entered = ref<Check | null>(null)
  const tasks = useTasks()

  async function submit() {
    const dialog = entered.value
    if (!dialog) return
    const check = Utils.objectCopy(dialog) as Check
    const mistake = findMistake<Detection>(check, detectionChecks)
    if (mistake) return shell.toast(mistake)
    await tasks.run(async () => {
      const answer = await whileWaiting(() => send(check))
      shell.toast('提交成功')
      if (entered.value === dialog) entered.value = null
      sent(answer, check)
    }, unlessRefused('提交失败'))
  }

  return {
    entered, submit,
    open(check: Check) { entered.value = check },
    close() { entered.value = null },
  }
}

export type HealthCheck = Pick<ReturnType<typeof useHealthCheck<Detection, unknown>>, 'entered' | 'submit' | 'close'>

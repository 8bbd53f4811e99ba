import { ref } from 'vue'
import { shell } from '@shell'
import { unlessRefused } from '@/components/form'
import { useSending } from '@/components/form/sending'
import { type Detection, detectionChecks } from '@/services/epidemicPrevention'
import { Utils } from '@/utils'
import { findMistake } from '@/utils/mistakes'

/** A check that is being entered, in a dialog that stays until the server has taken it. */
export function useHealthCheck<Check extends Detection, Answer>(
  post: (check: Check, saveLocalTime: string) => Promise<Answer>, sent: (answer: Answer, check: Check) => void,
  reload: () => void,
) {
  const entered = ref<Check | null>(null)
  const { run, send, endRecord } = useSending({ reload })

  async function submit() {
    const dialog = entered.value
    if (!dialog) return
    const check = Utils.objectCopy(dialog) as Check
    const mistake = findMistake<Detection>(check, detectionChecks)
    if (mistake) return shell.toast(mistake)
    await run(async () => {
      const answer = await send((_tell, saveLocalTime) => post(check, saveLocalTime))
      shell.toast('提交成功')
      if (entered.value === dialog) entered.value = null
      sent(answer, check)
    }, unlessRefused('提交失败'))
  }

  return {
    entered, submit,
    open(check: Check) { entered.value = check },
    close() {
      entered.value = null
      endRecord()
    },
  }
}

export type HealthCheck = Pick<ReturnType<typeof useHealthCheck<Detection, unknown>>, 'entered' | 'submit' | 'close'>

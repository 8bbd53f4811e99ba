import { computed, ref, shallowRef } from 'vue'
import { shell } from '@shell'
import { isOffline } from '@/app/online'
import { unlessRefused } from '@/components/form'
import { layOverNewest, type Newest } from '@/components/form/newest'
import { useSending } from '@/components/form/sending'
import { agreesToLeave } from '@/components/leaving'
import { whileWaiting } from '@/native/waiting'
import { type Detection, detectionChecks } from '@/services/epidemicPrevention'
import { Utils } from '@/utils'
import { findMistake } from '@/utils/mistakes'
import { isSame } from '@/utils/threeWay'

/** A check that is being entered, in a dialog that stays until the server has taken it. */
export function useHealthCheck<Check extends Detection, Answer>(
  post: (check: Check, saveLocalTime: string) => Promise<Answer>,
  sent: (answer: Answer, check: Check) => void,
  reload: () => void,
  newestOf?: (check: Check) => Newest<Check>,
) {
  const entered = ref<Check | null>(null)
  /** As it was before it was entered, and as it went up last. */
  let before: Check
  let attempt: Check | undefined
  const { busy, run, send, endRecord } = useSending({ reload })
  /** Whoever puts it away can go on with the next one. */
  const sending = shallowRef<unknown>()

  /** False where the user wants to look first at what somebody else has changed. */
  async function catchUp(dialog: Check, newest: Newest<Check>) {
    const joined = await whileWaiting(() => layOverNewest(before, Utils.objectCopy(dialog) as Check, newest, attempt))
    if (!joined) return false
    before = joined.now
    Object.assign(dialog, joined.values)
    return true
  }

  async function submit() {
    const dialog = entered.value
    if (!dialog) return
    const mistake = findMistake<Detection>(dialog, detectionChecks)
    if (mistake) return shell.toast(mistake)
    await run(async () => {
      sending.value = dialog
      if (newestOf && !isOffline() && !(await catchUp(dialog, newestOf(dialog)))) return
      const check = Utils.objectCopy(dialog) as Check
      attempt = check
      const answer = await send((_tell, saveLocalTime) => post(check, saveLocalTime))
      shell.toast('提交成功')
      if (entered.value === dialog) entered.value = null
      sent(answer, check)
    }, unlessRefused('提交失败'))
  }

  function close() {
    entered.value = null
    endRecord()
  }

  return {
    entered,
    busy: computed(() => busy.value && entered.value === sending.value),
    submit,
    open(check: Check) {
      before = Utils.objectCopy(check)
      attempt = undefined
      entered.value = check
    },
    close,
    /** By the back key, which is easily touched. */
    async leave() {
      if (isSame(entered.value, before) || (await agreesToLeave('检测记录还没有保存，是否继续退出？'))) close()
    },
  }
}

export type HealthCheck = Pick<
  ReturnType<typeof useHealthCheck<Detection, unknown>>,
  'entered' | 'busy' | 'submit' | 'close' | 'leave'
>

import { computed, ref, shallowRef } from 'vue'
import { shell } from '@shell'
import { isOffline } from '@/app/online'
import { textUnlessRefused } from '@/components/form'
import { mergeIntoNewestRecord, type NewestRecordOptions } from '@/components/form/newest'
import { useRecordSending } from '@/components/form/sending'
import { confirmLeaving } from '@/components/leaving'
import { runWithWaitingLayer } from '@/native/waiting'
import { type HealthCheck, healthCheckRules } from '@/services/epidemicPrevention'
import { Utils } from '@/utils'
import { findMistakeMessage } from '@/utils/mistakes'
import { isSameContent } from '@/utils/threeWay'

/** The state of the dialog in which the user enters a health check. It stays open if sending fails. */
export function useHealthCheckDialog<Check extends HealthCheck, Answer>(
  post: (check: Check, saveLocalTime: string) => Promise<Answer>,
  onSent: (answer: Answer, check: Check) => void,
  reload: () => void,
  newestOf?: (check: Check) => NewestRecordOptions<Check>,
) {
  const entered = ref<Check | null>(null)
  /** The check without the user's changes. `attempt` is the version that was sent last. */
  let before: Check
  let attempt: Check | undefined
  const { busy, run, send, beginNextRecord } = useRecordSending({ reload })
  /** The check that is being sent. The user may close its dialog meanwhile and enter the next one. */
  const sending = shallowRef<unknown>()

  /**
   * Merges the changes of other users into the dialog. Returns false if the user wants to check them before sending.
   */
  async function catchUp(dialog: Check, newest: NewestRecordOptions<Check>) {
    const joined = await runWithWaitingLayer(() =>
      mergeIntoNewestRecord(before, Utils.objectCopy(dialog) as Check, newest, attempt),
    )
    if (!joined) return false
    before = joined.now
    Object.assign(dialog, joined.values)
    return true
  }

  async function submit() {
    const dialog = entered.value
    if (!dialog) return
    const mistake = findMistakeMessage<HealthCheck>(dialog, healthCheckRules)
    if (mistake) return shell.toast(mistake)
    await run(async () => {
      sending.value = dialog
      if (newestOf && !isOffline() && !(await catchUp(dialog, newestOf(dialog)))) return
      const check = Utils.objectCopy(dialog) as Check
      attempt = check
      const answer = await send((_tell, saveLocalTime) => post(check, saveLocalTime))
      shell.toast('提交成功')
      if (entered.value === dialog) entered.value = null
      onSent(answer, check)
    }, textUnlessRefused('提交失败'))
  }

  function close() {
    entered.value = null
    beginNextRecord()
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
    /** For the back key, which is easily pressed by mistake: asks the user before his input is lost. */
    async leave() {
      if (isSameContent(entered.value, before) || (await confirmLeaving('检测记录还没有保存，是否继续退出？'))) close()
    },
  }
}

export type HealthCheckDialog = Pick<
  ReturnType<typeof useHealthCheckDialog<HealthCheck, unknown>>,
  'entered' | 'busy' | 'submit' | 'close' | 'leave'
>

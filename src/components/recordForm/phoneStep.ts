import { shell } from '@shell'
import { EventUtil, useEvent } from '@/app/events'
import { logFailure } from '@/app/failureLog'
import { answerTo } from '@/components/chooser/answer'
import { bareReason } from '@/components/failure'
import { useTypingEnd } from '@/components/form'
import { NativeUtil } from '@/native'
import { isLossConfirmed } from '@/native/confirming'
import { LOST } from '@/sync/storedLists'
import { type StepOptions, useStepForm } from './stepForm'

/** By this event a record hears that the user has removed it from the phone. */
export const DELETED = 'mainDataIsDeleted'

const { REFRESH_LIST, CHECK_UPLOADED, MENU_BUTTON } = EventUtil.ENUMS

interface PhoneStepOptions extends Pick<StepOptions, 'title' | 'noPhoto' | 'send' | 'queue'> {
  /** The route of the record, which hears what has become of the step. */
  record: string
  /** Takes the problem from the phone once somebody else has handled it. */
  remove: () => Promise<unknown>
}

/** A step on a record that the phone keeps: it is sent, or waits for a synchronisation. Bind `noteEnd` to "focusout". */
export function usePhoneStepForm({ record, remove, ...options }: PhoneStepOptions) {
  async function offerRemoval(letGo: () => void) {
    NativeUtil.triggerIn(record, REFRESH_LIST, LOST)
    const question = '该问题已被其他人处理，是否删除该待办？'
    if (!(await isLossConfirmed('提示', question))) return
    try {
      await remove()
      letGo()
      answerTo(record, DELETED)
    } catch (error) {
      shell.toast('删除失败')
      logFailure(error)
    }
  }

  const { noteEnd, hasJustEnded } = useTypingEnd()
  useEvent(MENU_BUTTON, (event) => {
    if (hasJustEnded()) event.stopPropagation()
  })

  let isAnswered = false
  const form = useStepForm({
    ...options,
    async send(...step) {
      await options.send(...step)
      isAnswered = true
    },
    done(outcome) {
      if (outcome === 'queued') NativeUtil.triggerIn('index', CHECK_UPLOADED)
      answerTo(record, REFRESH_LIST, outcome === 'sent' && !isAnswered ? LOST : undefined)
    },
    tooLate: offerRemoval,
    overtaken: () => {
      NativeUtil.triggerIn(record, REFRESH_LIST, LOST)
    },
    texts: { sent: '上传成功', failed: bareReason('提交失败') },
  })
  return { form, noteEnd }
}

import { shell } from '@shell'
import { EventUtil, useEvent } from '@/app/events'
import { logFailure } from '@/app/failureLog'
import { returnResultTo } from '@/components/chooser/answer'
import { refusalReasonUnlessUnreachable } from '@/components/failure'
import { useTypingEnd } from '@/components/form'
import { NativeUtil } from '@/native'
import { askToConfirmLoss } from '@/native/confirming'
import { UNANSWERED_FORM_EVENT_DATA } from '@/sync/storedLists'
import { type TextAndPhotoStepOptions, useTextAndPhotoStepForm } from './stepForm'

/** The event that tells the page of a record that the user has deleted the record from the phone. */
export const RECORD_DELETED_EVENT = 'mainDataIsDeleted'

const { REFRESH_LIST, CHECK_UPLOADED, MENU_BUTTON } = EventUtil.ENUMS

interface PhoneStepOptions extends Pick<TextAndPhotoStepOptions, 'title' | 'noPhoto' | 'send' | 'queue'> {
  /** Route path of the record's page, which is told to reload after the step. */
  record: string
  /** Deletes the problem from the phone. Called when another user has handled the problem, if the user agrees. */
  remove: () => Promise<unknown>
}

/**
 * The form for a step on a problem. Bind `noteEnd` to "focusout": a tap on the submit button that only ends the typing
 * then doesn't send the step.
 */
export function usePhoneStepForm({ record, remove, ...options }: PhoneStepOptions) {
  async function offerRemoval(letGo: () => void) {
    NativeUtil.triggerIn(record, REFRESH_LIST, UNANSWERED_FORM_EVENT_DATA)
    const question = '该问题已被其他人处理，是否删除该待办？'
    if (!(await askToConfirmLoss('提示', question))) return
    try {
      await remove()
      letGo()
      returnResultTo(record, RECORD_DELETED_EVENT)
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
  const form = useTextAndPhotoStepForm({
    ...options,
    async send(...step) {
      await options.send(...step)
      isAnswered = true
    },
    done(outcome) {
      if (outcome === 'queued') NativeUtil.triggerIn('index', CHECK_UPLOADED)
      returnResultTo(record, REFRESH_LIST, outcome === 'sent' && !isAnswered ? UNANSWERED_FORM_EVENT_DATA : undefined)
    },
    onTooLate: offerRemoval,
    overtaken: () => {
      NativeUtil.triggerIn(record, REFRESH_LIST, UNANSWERED_FORM_EVENT_DATA)
    },
    texts: { sent: '上传成功', failed: refusalReasonUnlessUnreachable('提交失败') },
  })
  return { form, noteEnd }
}

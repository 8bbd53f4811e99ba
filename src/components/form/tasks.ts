import { ref } from 'vue'
import { shell } from '@shell'
import { showFailureUnlessShown } from '@/app/errorLog'
import { logFailure } from '@/app/failureLog'
import { isRecordAlreadyHandledError, refusalOf } from '@/app/request'
import { UserError } from '@/utils/userError'
import { failureText, type FailureText } from '../failure'

export type FormOutcome = 'sent' | 'queued' | 'drafted' | 'removed'

function messageOf(error: unknown, failure: FailureText): string | undefined {
  // If another user was faster, the page must show the server's reason: the request layer doesn't.
  const reason = isRecordAlreadyHandledError(error)
    ? refusalOf(error)!.Msg
    : error instanceof UserError && error.message
  return reason || failureText(failure, error)
}

export interface ExclusiveTaskOptions {
  /**
   * Called when the server refuses the record because another user has already handled it. After a call of `letGo` the
   * user can leave the form without a question.
   */
  onTooLate?: (letGo: () => void) => unknown
  /** Label of this page's errors in the log. */
  logLabel?: string
  /** Called with what has become of the record, for example to tell the opener and close the page. */
  done?: (outcome: FormOutcome) => void
}

/** Runs one task at a time and ignores others meanwhile. After `end` it ignores all tasks. */
export function useExclusiveTasks({ done, onTooLate, logLabel }: ExclusiveTaskOptions = {}) {
  const busy = ref(false)
  const ended = ref(false)

  async function run(task: () => Promise<unknown>, failure: FailureText, at = logLabel) {
    if (busy.value || ended.value) return
    busy.value = true
    try {
      await task()
    } catch (error) {
      const message = messageOf(error, failure)
      if (message) shell.toast(message)
      else showFailureUnlessShown(error)
      // Without an `onTooLate` handler the user also reads that the task failed, not only the server's reason.
      if (isRecordAlreadyHandledError(error) && !onTooLate && typeof failure === 'string' && failure !== message)
        shell.toast(failure)
      logFailure(error, at)
      if (isRecordAlreadyHandledError(error))
        await onTooLate?.(() => {
          ended.value = true
        })
    } finally {
      busy.value = false
    }
  }

  function end(outcome: FormOutcome, text: string) {
    ended.value = true
    if (text) shell.toast(text)
    done?.(outcome)
  }

  return { busy, ended, run, end }
}

export type ExclusiveTasks = ReturnType<typeof useExclusiveTasks>

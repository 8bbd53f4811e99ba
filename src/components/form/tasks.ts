import { ref } from 'vue'
import { shell } from '@shell'
import { tellUnlessTold } from '@/app/errorLog'
import { logFailure } from '@/app/failureLog'
import { isTooLate, refusalOf } from '@/app/request'
import { UserError } from '@/utils/userError'
import { failureText, type FailureText } from '../failure'

export type Outcome = 'sent' | 'queued' | 'drafted' | 'removed'

function messageOf(error: unknown, failure: FailureText): string | undefined {
  // The request layer is silent about it.
  const reason = isTooLate(error) ? refusalOf(error)!.Msg : error instanceof UserError && error.message
  return reason || failureText(failure, error)
}

export interface Endings {
  /** Somebody else was faster. The user has read it, and the form stays as it is until he wants to `letGo` of it. */
  tooLate?: (letGo: () => void) => unknown
  /** Where the page is in its work, for the error log. */
  line?: string
  /** Tells the opener and closes the page. */
  done?: (outcome: Outcome) => void
}

/** Runs one task at a time. After the one that ends the form nothing runs any more: the page is closing. */
export function useTasks({ done, tooLate, line }: Endings = {}) {
  const busy = ref(false)
  const ended = ref(false)

  async function run(task: () => Promise<unknown>, failure: FailureText, at = line) {
    if (busy.value || ended.value) return
    busy.value = true
    try {
      await task()
    } catch (error) {
      const message = messageOf(error, failure)
      if (message) shell.toast(message)
      else tellUnlessTold(error)
      // Where nothing more follows from it, the user also reads that it failed.
      if (isTooLate(error) && !tooLate && typeof failure === 'string' && failure !== message) shell.toast(failure)
      logFailure(error, at)
      if (isTooLate(error))
        await tooLate?.(() => {
          ended.value = true
        })
    } finally {
      busy.value = false
    }
  }

  function end(outcome: Outcome, text: string) {
    ended.value = true
    if (text) shell.toast(text)
    done?.(outcome)
  }

  return { busy, ended, run, end }
}

export type Tasks = ReturnType<typeof useTasks>

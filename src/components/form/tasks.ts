import { ref } from 'vue'
import { shell } from '@shell'
import { UploadFailure } from '@/app/objectStorage'
import { pagePath } from '@/app/pagePath'
import { refusalOf, STATE } from '@/app/request'
import { Utils } from '@/utils'
import { UserError } from '@/utils/userError'

export type Outcome = 'sent' | 'queued' | 'drafted' | 'removed'

const isTooLate = (error: unknown) => refusalOf(error)?.State === STATE.ALREADY_HANDLED

/** What the user reads when a task has failed; nothing where the request layer has told enough. */
export type FailureText = string | ((error: unknown) => string | undefined)

function messageOf(error: unknown, failure: FailureText): string | undefined {
  // The request layer is silent about it.
  const reason = isTooLate(error) ? refusalOf(error)!.Msg : error instanceof UserError && error.message
  return reason || (typeof failure === 'string' ? failure : failure(error))
}

/** For forms that leave a refusal to the request layer. */
export const unlessRefused = (text: string): FailureText =>
  (error) => (refusalOf(error) && !isTooLate(error) ? undefined : text)

/** For forms that say why photos or record didn't arrive. */
export const withReason = (text: string): FailureText => (error) =>
  error instanceof UploadFailure ? '当前网络状态较差，上传失败，请稍后再提交' : refusalOf(error)?.Msg || text

export interface Endings {
  /** Somebody else was faster. The user has read it, and the form stays as it is until he wants to `letGo` of it. */
  tooLate?: (letGo: () => void) => unknown
  /** Tells the opener and closes the page. */
  done: (outcome: Outcome) => void
}

/** Runs one task at a time. After the one that ends the form nothing runs any more: the page is closing. */
export function useTasks({ done, tooLate }: Endings) {
  const busy = ref(false)
  const ended = ref(false)

  async function run(task: () => Promise<unknown>, failure: FailureText) {
    if (busy.value || ended.value) return
    busy.value = true
    try {
      await task()
    } catch (error) {
      const message = messageOf(error, failure)
      if (message) shell.toast(message)
      Utils.showErrorTips(error, pagePath())
      if (isTooLate(error)) await tooLate?.(() => { ended.value = true })
    } finally {
      busy.value = false
    }
  }

  function end(outcome: Outcome, text: string) {
    ended.value = true
    shell.toast(text)
    done(outcome)
  }

  return { busy, ended, run, end }
}

export type Tasks = ReturnType<typeof useTasks>

import { logFailure } from '@/app/failureLog'
import { ref } from 'vue'
import { shell } from '@shell'
import { EventUtil } from '@/app/events'
import { failureText, type FailureText } from '@/components/failure'
import { whileWaiting } from '@/components/waiting'
import { UserError } from '@/utils/userError'

export const isOnline = () => EventUtil.NETWORK.NOW !== EventUtil.NETWORK.OFFLINE

/** Says so where an action needs the server and there is no network. */
export function hasNetwork(): boolean {
  if (!isOnline()) shell.toast('当前无可用网络')
  return isOnline()
}

/** Tells what has failed, where there are words for it, and keeps it in the log. */
export function tellFailure(error: unknown, failure?: FailureText, line?: string) {
  const message = error instanceof UserError ? error.message : failure && failureText(failure, error)
  if (message) shell.toast(message)
  logFailure(error, line)
}

interface Manners {
  failure?: FailureText
  /** On the waiting layer; null: the button itself shows that it is at work. */
  text?: string | null
  line?: string
  /** Hears of a failure that the user has been told. */
  failed?: (error: unknown) => void
}

/** Runs what a button does: one thing at a time, while the page waits. */
export function useActing() {
  const busy = ref(false)

  async function act(task: (tell: (progress: string) => void) => Promise<unknown>, manners: Manners = {}) {
    if (busy.value) return
    busy.value = true
    try {
      await (manners.text === null ? task(() => undefined) : whileWaiting(task, manners.text))
    } catch (error) {
      tellFailure(error, manners.failure, manners.line)
      manners.failed?.(error)
    } finally {
      busy.value = false
    }
  }

  return { busy, act }
}

export type Act = ReturnType<typeof useActing>['act']

import { ref } from 'vue'
import { shell } from '@shell'
import { EventUtil } from '@/app/events'
import { logFailure } from '@/app/failureLog'
import { failureText, type FailureText } from '@/components/failure'
import { guardSending } from '@/components/form/sending'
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
  /** Hears of a failure that the user has been told. */
  failed?: (error: unknown) => void
}

/** Runs what a button does: one thing at a time, while the page waits. */
export function useActing() {
  let isBusy = false
  /** The layer still stands for a moment when everything has arrived. */
  const isSending = ref(false)
  guardSending({ busy: isSending, ended: ref(false) })

  async function act(task: (tell: (progress: string) => void) => Promise<unknown>, manners: Manners = {}) {
    if (isBusy) return
    isBusy = true
    const send: typeof task = (tell) => {
      isSending.value = true
      return task(tell).finally(() => { isSending.value = false })
    }
    try {
      await (manners.text === null ? send(() => undefined) : whileWaiting(send, manners.text))
    } catch (error) {
      tellFailure(error, manners.failure)
      manners.failed?.(error)
    } finally {
      isBusy = false
    }
  }

  return { act }
}

export type Act = ReturnType<typeof useActing>['act']

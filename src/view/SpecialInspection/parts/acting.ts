import { shell } from '@shell'
import { noteFailedTap } from '@/app/errorLog'
import { logFailure } from '@/app/failureLog'
import { failureText, type FailureText } from '@/components/failure'
import { whileWaiting } from '@/native/waiting'
import { UserError } from '@/utils/userError'

/** Tells what has failed, where there are words for it, and keeps it in the log. */
export function logAndTell(error: unknown, failure?: FailureText, line?: string) {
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

  return async function act(task: (tell: (progress: string) => void) => Promise<unknown>, manners: Manners = {}) {
    if (isBusy) return
    isBusy = true
    // The layer still closes when everything has arrived, and lets taps through by then.
    const run: typeof task = (tell) =>
      task(tell).finally(() => {
        isBusy = false
      })
    try {
      await (manners.text === null ? run(() => undefined) : whileWaiting(run, manners.text))
    } catch (error) {
      if (manners.failure) logAndTell(error, manners.failure)
      else noteFailedTap(error)
      manners.failed?.(error)
    }
  }
}

export type Act = ReturnType<typeof useActing>

import { shell } from '@shell'
import { showAndLogFailure } from '@/app/errorLog'
import { logFailure } from '@/app/failureLog'
import { failureText, type FailureText } from '@/components/failure'
import { runWithWaitingLayer } from '@/native/waiting'
import { UserError } from '@/utils/userError'

/** Logs an error, and shows a toast if there is a text for the user. */
export function logAndToastFailure(error: unknown, failure?: FailureText, line?: string) {
  const message = error instanceof UserError ? error.message : failure && failureText(failure, error)
  if (message) shell.toast(message)
  logFailure(error, line)
}

interface ActOptions {
  failure?: FailureText
  /** The text on the waiting layer. With null there is no layer. */
  text?: string | null
  /** Called after the failure was logged. */
  failed?: (error: unknown) => void
}

/**
 * Returns a function that runs the task of a button, by default on a waiting layer. Ignores taps during another task.
 */
export function useTaskRunner() {
  let isBusy = false

  return async function act(task: (tell: (progress: string) => void) => Promise<unknown>, options: ActOptions = {}) {
    if (isBusy) return
    isBusy = true
    // Accepts a new task as soon as this one ends: while the waiting layer closes, it lets taps through.
    const run: typeof task = (tell) =>
      task(tell).finally(() => {
        isBusy = false
      })
    try {
      await (options.text === null ? run(() => undefined) : runWithWaitingLayer(run, options.text))
    } catch (error) {
      if (options.failure) logAndToastFailure(error, options.failure)
      else showAndLogFailure(error)
      options.failed?.(error)
    }
  }
}

export type TaskRunner = ReturnType<typeof useTaskRunner>

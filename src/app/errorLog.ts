import { isAxiosError } from 'axios'
import type { App } from 'vue'
import { shell } from '@shell'
import { pagePath } from '@/app/pagePath'
import { logFailure } from '@/app/failureLog'
import { UploadRefusal } from '@/app/objectStorage/failure'
import { isRecordAlreadyHandledError, refusalOf, wasRefusalShown } from '@/app/request'
import { logUncaughtError, errorPlace } from '@/utils'
import { UserError } from '@/utils/userError'

/**
 * Whether the user has already seen a message about the error. The request layer shows one for most refusals and for an
 * unreachable server, but not for an HTTP error such as 502.
 */
function wasTold(error: unknown): boolean {
  if (isAxiosError(error)) return !error.response
  return error instanceof UploadRefusal ? error.wasTold : wasRefusalShown(error)
}

/** Shows why a tap had no effect, unless the user has already seen a message about the error. */
export function showFailureUnlessShown(error: unknown) {
  if (wasTold(error)) return
  const reason =
    error instanceof UserError ? error.message : isRecordAlreadyHandledError(error) && refusalOf(error)!.Msg
  shell.toast(reason || '操作没有完成，请重试')
}

/** For `.catch()` after a tap: logs the error, and shows it unless the user has already seen a message. */
export function showAndLogFailure(error: unknown, line?: string | number) {
  showFailureUnlessShown(error)
  logFailure(error, line)
}

/** Logs errors that no page has handled. Shows the message of a `UserError` that Vue catches. */
export function logUncaughtErrors(app: App) {
  app.config.errorHandler = (error) => {
    if (error instanceof UserError) shell.toast(error.message)
    reportError(error)
  }
  addEventListener('error', ({ error, message, filename, lineno, colno }) => {
    logUncaughtError(error ?? message, { trigger: filename, line: lineno, column: colno })
  })
  addEventListener('unhandledrejection', ({ reason }) => {
    logUncaughtError(reason, errorPlace(reason) ?? { trigger: pagePath(), line: 0, column: 0 })
  })
}

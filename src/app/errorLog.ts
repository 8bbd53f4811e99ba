import { isAxiosError } from 'axios'
import type { App } from 'vue'
import { shell } from '@shell'
import { pagePath } from '@/app/pagePath'
import { logFailure } from '@/app/failureLog'
import { UploadRefusal } from '@/app/objectStorage/failure'
import { isTooLate, refusalOf, wasRefusalTold } from '@/app/request'
import { logUncaughtError, placeOf } from '@/utils'
import { UserError } from '@/utils/userError'

/** The request layer speaks of refusals and of a server that it can't reach, but not of one that breaks down. */
function wasTold(error: unknown): boolean {
  if (isAxiosError(error)) return !error.response
  return error instanceof UploadRefusal ? error.wasTold : wasRefusalTold(error)
}

/** For a tap that would otherwise lead nowhere without a word. */
export function tellUnlessTold(error: unknown) {
  if (wasTold(error)) return
  const reason = error instanceof UserError ? error.message : isTooLate(error) && refusalOf(error)!.Msg
  shell.toast(reason || '操作没有完成，请重试')
}

/** The same, and the log keeps it: `.catch(noteFailedTap)`. */
export function noteFailedTap(error: unknown, line?: string | number) {
  tellUnlessTold(error)
  logFailure(error, line)
}

/** Where everything ends that no page has handled. */
export function logUncaughtErrors(app: App) {
  app.config.errorHandler = (error) => {
    if (error instanceof UserError) shell.toast(error.message)
    reportError(error)
  }
  addEventListener('error', ({ error, message, filename, lineno, colno }) => {
    logUncaughtError(error ?? message, { trigger: filename, line: lineno, column: colno })
  })
  addEventListener('unhandledrejection', ({ reason }) => {
    logUncaughtError(reason, placeOf(reason) ?? { trigger: pagePath(), line: 0, column: 0 })
  })
}

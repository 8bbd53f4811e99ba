import type { App } from 'vue'
import { shell } from '@shell'
import { refusalOf } from '@/app/request'
import { logUncaughtError } from '@/utils'

const wasTold = (error: unknown) =>
  refusalOf(error) !== null || (error as { isAxiosError?: boolean } | null)?.isAxiosError === true

/** Where everything ends that no page has handled: the log keeps it, and the user hears of it once. */
export function logUncaughtErrors(app: App) {
  app.config.errorHandler = (error) => reportError(error)
  addEventListener('error', ({ error, message, filename, lineno, colno }) => {
    logUncaughtError(error ?? message, { trigger: filename, line: lineno, column: colno })
  })
  addEventListener('unhandledrejection', ({ reason }) => {
    logUncaughtError(reason, { trigger: location.hash, line: 0, column: 0 })
    if (!wasTold(reason)) shell.toast('操作没有完成，请重试')
  })
}

import { isAxiosError } from 'axios'
import type { App } from 'vue'
import { shell } from '@shell'
import { pagePath } from '@/app/pagePath'
import { wasRefusalTold } from '@/app/request'
import { logUncaughtError, placeOf } from '@/utils'

/** The request layer speaks of refusals and of a server that it can't reach, but not of one that breaks down. */
function wasTold(error: unknown): boolean {
  return isAxiosError(error) ? !error.response : wasRefusalTold(error)
}

/** For a tap that would otherwise lead nowhere without a word. */
export function tellUnlessTold(error: unknown) {
  if (!wasTold(error)) shell.toast('操作没有完成，请重试')
}

/** Where everything ends that no page has handled. */
export function logUncaughtErrors(app: App) {
  app.config.errorHandler = (error) => reportError(error)
  addEventListener('error', ({ error, message, filename, lineno, colno }) => {
    logUncaughtError(error ?? message, { trigger: filename, line: lineno, column: colno })
  })
  addEventListener('unhandledrejection', ({ reason }) => {
    logUncaughtError(reason, placeOf(reason) ?? { trigger: pagePath(), line: 0, column: 0 })
  })
}

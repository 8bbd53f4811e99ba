import { logHandledError } from '@/utils'
import { pagePath } from './pagePath'

/** Logs an error that a page has handled, under the page's route; shows nothing: `.catch(logFailure)`. */
export const logFailure = (error: unknown, line?: string | number): void => logHandledError(error, pagePath(), line)

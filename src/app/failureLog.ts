import { Utils } from '@/utils'
import { pagePath } from './pagePath'

/** Notes an error that a page has dealt with, under the page's route. Nobody sees it: `.catch(logFailure)`. */
export const logFailure = (error: unknown, line?: string | number): void => Utils.showErrorTips(error, pagePath(), line)

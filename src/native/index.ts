import * as dateRanges from './dateRanges'
import * as pages from './pages'
import { photoFunctions } from './photos'
import { getClientInfoFun, setTopAppHandle } from './push'
import * as stores from './stores'
import * as titleBar from './titleBar'
import { transferFunctions } from './transfers'
import { checkApplicationVersion } from './version'

/** What pages ask of the phone: storage, web views, title bar, photos, transfers. */
export const NativeUtil = {
  ...dateRanges,
  ...stores,
  ...pages,
  ...titleBar,
  ...photoFunctions,
  ...transferFunctions,
  getClientInfoFun,
  setTopAppHandle,
  checkApplicationVersion,
}

export { NATIVE_PAGE_ROOT } from './addresses'

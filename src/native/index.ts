import * as dateRanges from './dateRanges'
import * as pages from './pages'
import { photos } from './photos'
import { getClientInfoFun, setTopAppHandle } from './push'
import * as stores from './stores'
import * as titleBar from './titleBar'
import { transfers } from './transfers'
import { checkApplicationVersion } from './version'

/** What pages ask of the phone. */
export const NativeUtil = {
  ...dateRanges,
  ...stores,
  ...pages,
  ...titleBar,
  ...photos,
  ...transfers,
  getClientInfoFun,
  setTopAppHandle,
  checkApplicationVersion,
}

export { NATIVE_PAGE_ROOT } from './addresses'

import * as pages from './pages'
import { getClientInfoFun, setTopAppHandle } from './push'
import * as stores from './stores'
import * as titleBar from './titleBar'
import { checkApplicationVersion } from './version'

/** What pages ask of the phone. */
export const NativeUtil = {
  ...stores, ...pages, ...titleBar, getClientInfoFun, setTopAppHandle, checkApplicationVersion,
}

export { NATIVE_PAGE_ROOT } from './addresses'

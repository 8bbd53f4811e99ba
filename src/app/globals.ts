import '@/utils/prototypes'
import type { App } from 'vue'
import type { NavigationGuardNext, RouteLocationNormalized } from 'vue-router'
import { ENUMS } from '@/config/enums'
import { SESSION_KEY, STOREAGE_KEY } from '@/config/keys'
import { NConfig } from '@/config/native'
import { REQUEST_URL } from '@/config/requestUrl'
import { DBUtils } from '@/db'
import { NATIVE_PAGE_ROOT, NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import { commonPost } from '@/sync/download'
import { Utils } from '@/utils'
import { EventUtil } from './events'
import { ApplicationEx, PublicThumbEnum } from './objectStorage'
import { checkAuthCode } from './permissions'
import { type getRequestObject, http } from './request'

/** Puts shared modules on `window`, for scripts outside the application. */
export function installGlobals() {
  Object.assign(window, {
    Utils,
    DBUtils,
    NativeUtil: Object.assign(NativeUtil, { commonPost }),
    NativeUI,
    REQUEST_URL,
    http,
    STOREAGE_KEY,
    SESSION_KEY,
    NConfig,
    ENUMS,
    EventUtil,
    ApplicationEx,
    PublicThumbEnum,
    NATIVE_PAGE_ROOT,
    __OPEN_VIEW_LIST__: NativeUtil.__OPEN_VIEW_LIST__,
  })
}

declare global {
  interface Window {
    DBUtils: typeof DBUtils
    EventUtil: typeof EventUtil
    NativeUtil: typeof NativeUtil
    NativeUI: typeof NativeUI
    REQUEST_URL: typeof REQUEST_URL & { getRequestObject: typeof getRequestObject }
    http: typeof http
  }
}

/** Only goes on with the navigation: the router itself unmounts the old page. */
function autoDestroyRoute(_to: RouteLocationNormalized, _from: RouteLocationNormalized, next?: NavigationGuardNext) {
  next?.()
}

export function installGlobalProperties(app: App) {
  Object.assign(app.config.globalProperties, { $http: http, checkAuthCode, autoDestroyRoute })
}

declare module 'vue' {
  interface ComponentCustomProperties {
    $http: typeof http
    checkAuthCode: typeof checkAuthCode
    autoDestroyRoute: typeof autoDestroyRoute
  }
}

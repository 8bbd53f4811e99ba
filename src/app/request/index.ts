import { type EndpointKey, REQUEST_URL } from '@/config/requestUrl'
import { stringifyLongLists } from '@/utils/json'
import type { ResponseObject } from './answers'
import { http } from './http'
import { createRequestBody, type RequestFields } from './requestObject'

const JSON_TEXT = { headers: { 'Content-Type': 'application/json' } }

/**
 * Calls an action of the server. Throws the response if its `State` isn't success, and an error after an HTTP or
 * network failure. A caller that may send a record again must pass its `saveLocalTime`.
 */
export async function post<T>(key: EndpointKey, fields?: RequestFields): Promise<ResponseObject<T>> {
  const { PostContent, ...others } = fields ?? {}
  const body = stringifyLongLists({ ...createRequestBody(others), PostContent })
  // For an action without an address the request fails; a development build names the missing key.
  const { data } = await http.post<ResponseObject<T>>(REQUEST_URL.get(key)!, body, JSON_TEXT)
  return data
}

export {
  failureMessageFor,
  isDefiniteRefusal,
  isRecordAlreadyHandledError,
  isServerUnreachable,
  type PagedResult,
  refusalOf,
  type ResponseObject,
  RESPONSE_STATE,
  wasRefusalShown,
} from './answers'
export { installRequestLayer } from './checks'
export { delayRequestsUntil, http, sendWithTimeout, normalizeResponse } from './http'
export { forgetLogin, readLoginDeviceFields, storeLogin } from './login'
export { waitForLoginRenewal } from './renewal'
export { createRequestBody, getRequestObject, type RequestFields, type RequestObject } from './requestObject'

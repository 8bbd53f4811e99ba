import { type EndpointKey, REQUEST_URL } from '@/config/requestUrl'
import type { ResponseObject } from './answers'
import { http } from './http'
import { getRequestObject, type RequestFields } from './requestObject'

/** Calls an action of the server. Fails with the server's refusal, or with an error when the server wasn't reached. */
export async function post<T>(key: EndpointKey, fields?: RequestFields): Promise<ResponseObject<T>> {
  // The content can hold thousands of values: it isn't copied before it becomes text.
  const { PostContent, ...others } = fields ?? {}
  const request = { ...getRequestObject(others), PostContent }
  // Without an address the client fails; a development build says which one is missing.
  const { data } = await http.post<ResponseObject<T>>(REQUEST_URL.get(key)!, request)
  return data
}

export { answerNotice, isUnreachable, type PagedResult, refusalOf, type ResponseObject, STATE } from './answers'
export { installRequestLayer } from './checks'
export { http } from './http'
export { forgetLogin, loginDevice, storeLogin } from './login'
export { getRequestObject, type RequestFields, type RequestObject } from './requestObject'

import type { AxiosResponse } from 'axios'
import { createRequestBody, http, type RequestFields, type ResponseObject, RESPONSE_STATE } from '@/app/request'
import { REQUEST_URL } from '@/config/requestUrl'

/**
 * Tells the server that the user signs out. `PostContent` is the client id of the push service. Doesn't renew an
 * expired login, and completes even if the page closes meanwhile.
 */
export async function LogOut(fields: RequestFields): Promise<AxiosResponse<ResponseObject>> {
  const answer = await http.post<ResponseObject>(REQUEST_URL.LogOut, createRequestBody(fields), {
    adapter: 'fetch',
    fetchOptions: { keepalive: true },
    renewal: 'request',
  })
  if (answer.data.State !== RESPONSE_STATE.SUCCESS) throw answer
  return answer
}

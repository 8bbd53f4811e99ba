import type { AxiosResponse } from 'axios'
import { getRequestObject, http, type RequestFields, type ResponseObject, STATE } from '@/app/request'
import { REQUEST_URL } from '@/config/requestUrl'

/**
 * Tells the server that the user leaves; `PostContent` is the client id of the push service. The phone's login ends
 * meanwhile: an expired one isn't renewed for this, and the request goes on when its page has closed.
 */
export async function LogOut(fields: RequestFields): Promise<AxiosResponse<ResponseObject>> {
  const answer = await http.post<ResponseObject>(REQUEST_URL.LogOut, getRequestObject(fields), {
    adapter: 'fetch',
    fetchOptions: { keepalive: true },
    renewal: 'request',
  })
  if (answer.data.State !== STATE.SUCCESS) throw answer
  return answer
}

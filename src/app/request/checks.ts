import type { AxiosError, AxiosResponse } from 'axios'
import { shell } from '@shell'
import { REQUEST_URL } from '@/config/requestUrl'
import { failureMessageFor, isServerUnreachable, type ResponseObject, RESPONSE_STATE } from './answers'
import { http } from './http'
import { LoginRenewal } from './renewal'
import { getRequestObject } from './requestObject'

function checkFailure(failure: AxiosError): never {
  if (failure.config?.renewal !== 'request' && isServerUnreachable(failure)) shell.toast('网络错误')
  throw failure
}

/**
 * Checks the `State` of responses, and renews an expired login. A refused request shows its message, if there is one,
 * and throws the whole response.
 */
export function installRequestLayer({ returnToLogin }: { returnToLogin: () => Promise<void> }) {
  const renewal = new LoginRenewal(returnToLogin)

  function checkAnswer(answer: AxiosResponse<Partial<ResponseObject> | null>) {
    const { State, Msg } = answer.data ?? {}
    const { renewal: step, outside } = answer.config
    if (State === RESPONSE_STATE.SUCCESS || outside || step === 'request') return answer
    if (State === RESPONSE_STATE.LOGIN_EXPIRED) return renewal.recover(answer)
    const notice = failureMessageFor({ State, Msg })
    if (notice) shell.toast(notice)
    if (State === RESPONSE_STATE.WRONG_PASSWORD) void returnToLogin()
    throw answer
  }

  http.interceptors.response.use(checkAnswer, checkFailure)
  Object.assign(REQUEST_URL, { getRequestObject })
}

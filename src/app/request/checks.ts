import type { AxiosError, AxiosResponse } from 'axios'
import { shell } from '@shell'
import { REQUEST_URL } from '@/config/requestUrl'
import { answerNotice, isUnreachable, type ResponseObject, STATE } from './answers'
import { http } from './http'
import { LoginRenewal } from './renewal'
import { getRequestObject } from './requestObject'

function checkFailure(failure: AxiosError): never {
  if (failure.config?.renewal !== 'request' && isUnreachable(failure)) shell.toast('网络错误')
  throw failure
}

/** Judges every answer by its state: a call fails with the whole answer when the server refuses it. */
export function installRequestLayer({ returnToLogin }: { returnToLogin: () => Promise<void> }) {
  const renewal = new LoginRenewal(returnToLogin)

  function checkAnswer(answer: AxiosResponse<Partial<ResponseObject> | null>) {
    const { State, Msg } = answer.data ?? {}
    const { renewal: step, outside } = answer.config
    if (State === STATE.SUCCESS || outside || step === 'request') return answer
    if (State === STATE.LOGIN_EXPIRED) return renewal.recover(answer)
    const notice = answerNotice({ State, Msg })
    if (notice) shell.toast(notice)
    if (State === STATE.WRONG_PASSWORD) void returnToLogin()
    throw answer
  }

  http.interceptors.response.use(checkAnswer, checkFailure)
  Object.assign(REQUEST_URL, { getRequestObject })
}

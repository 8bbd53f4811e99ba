import { AxiosError, type AxiosResponse } from 'axios'
import { shell } from '@shell'
import { isOffline } from '@/app/online'
import { REQUEST_URL } from '@/config/requestUrl'
import { session } from '@/native/stores'
import { pause } from '@/utils/pause'
import { failureMessageFor, isServerUnreachable, type ResponseObject, RESPONSE_STATE } from './answers'
import { http } from './http'
import { LoginRenewal } from './renewal'
import { getRequestObject } from './requestObject'

/** In ms. A phone that changes its antenna loses its running requests, and can send again about a second later. */
const PAUSE_BEFORE_REPEAT = 1000

/** In ms. If a repeated request fails, too, the network leads nowhere: more repeats would only slow pages down. */
const TIME_WITHOUT_REPEATS = 10_000
/** Session key of the date in ms. All pages share it: each would otherwise try again when it is opened. */
const LAST_FAILED_REPEAT = 'lastFailedRepeat'

const isRepeatUseless = () =>
  Math.abs(Date.now() - (session<number>(LAST_FAILED_REPEAT) ?? -Infinity)) < TIME_WITHOUT_REPEATS

/** Whether the action only reads, by its name. Login actions don't count: there, a "Get…" sends a text message. */
const isReadingAction = (url = '') =>
  /\/(AppGet|Get|List|Load|Sync)\w*$/.test(url) && !url.startsWith(REQUEST_URL.hosts.loginHost)

const isWorthRepeating = ({ code, config }: AxiosError) =>
  code === AxiosError.ERR_NETWORK && isReadingAction(config?.url) && !isOffline() && !isRepeatUseless()

async function checkFailure(failure: AxiosError): Promise<AxiosResponse> {
  if (failure.config?.repeated) session(LAST_FAILED_REPEAT, Date.now())
  else if (isWorthRepeating(failure)) {
    await pause(PAUSE_BEFORE_REPEAT)
    return http.request({ ...failure.config, repeated: true })
  }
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
    // Pages show this message themselves, and some servers send none.
    if (State === RESPONSE_STATE.ALREADY_HANDLED) answer.data!.Msg ||= '已被其他人处理'
    throw answer
  }

  http.interceptors.response.use(checkAnswer, checkFailure)
  Object.assign(REQUEST_URL, { getRequestObject })
}

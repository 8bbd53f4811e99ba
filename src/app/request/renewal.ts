import { AxiosError, type AxiosRequestConfig, type AxiosResponse } from 'axios'
import { shell } from '@shell'
import { EventUtil } from '@/app/events'
import type { UserRecord } from '@/app/permissions'
import { REQUEST_URL } from '@/config/requestUrl'
import { triggerIn } from '@/native/pages'
import { storage } from '@/native/stores'
import { pause } from '@/utils/pause'
import { failureMessageFor, type ResponseObject, RESPONSE_STATE } from './answers'
import { http } from './http'
import { forgetLogin, readLoginDeviceFields, storeLogin } from './login'
import { createRequestBody, type RequestObject } from './requestObject'

const PENDING = 'requestPending'
const RENEW = 'renewLogin'
const EXCLUSIVE = 'renewal'

/**
 * "ended": there is no login any more. An object is the error of a renewal that got no clear response: the login stays.
 */
type Outcome = 'renewed' | 'ended' | { message: string; code?: string }

const bodyOf = ({ config }: AxiosResponse) => JSON.parse(config.data as string) as RequestObject

/** Sends a request again, with the current token. */
function replay(answer: AxiosResponse, renewal?: AxiosRequestConfig['renewal']): Promise<AxiosResponse> {
  const data = { ...bodyOf(answer), Token: storage<string>('UserToken') }
  return http.request({ ...answer.config, data, renewal })
}

/** Asks the server to renew the login. Throws on network and server errors: only a clear response may end a login. */
async function askForLogin(ENS: string | null): Promise<ResponseObject<UserRecord | null>> {
  const PostContent = { UserName: storage<string>('loginPhoneNum'), ENS, ...(await readLoginDeviceFields()) }
  const answer = await http
    .post<ResponseObject<UserRecord>>(REQUEST_URL.ENSLogin, createRequestBody({ PostContent }), { renewal: 'request' })
    .then(
      ({ data }) => data,
      () => null,
    )
  const troubles: unknown[] = [RESPONSE_STATE.OUTSIDE_ERROR, RESPONSE_STATE.SERVER_ERROR]
  if (typeof answer?.State === 'number' && !troubles.includes(answer.State)) return answer
  const notice = (answer && failureMessageFor(answer)) ?? '网络错误'
  shell.toast(notice)
  throw new AxiosError(notice, AxiosError.ERR_NETWORK)
}

/** Runs in one web view at a time, and first checks whether another one has renewed or ended the login meanwhile. */
async function renewLogin(expiredToken: string | undefined, returnToLogin: () => Promise<void>): Promise<Outcome> {
  const [token, credential] = [storage<string>('UserToken'), storage<string>('userENS')]
  if (token && token !== expiredToken) return 'renewed'
  if (!token && !credential) return 'ended'
  const answer = await askForLogin(credential)
  // The user has signed out meanwhile.
  if (storage('userENS') !== credential) return 'ended'
  const { State, PostContent, Msg } = answer
  if (State === RESPONSE_STATE.SUCCESS && PostContent && Msg) {
    await storeLogin({ ...answer, PostContent })
    triggerIn('index', 'AUTHLIST_CHANGE')
    return 'renewed'
  }
  await forgetLogin()
  const notice = failureMessageFor(answer)
  if (notice) shell.toast(notice)
  shell.toast('登录失效')
  void returnToLogin()
  return 'ended'
}

/** In ms. The longest time that a sign-out waits for a renewal of the login. */
const MAX_RENEWAL_WAIT = 5000

/** Waits for a running renewal. A sign-out must end the renewed login, not the expired one. */
export const waitForLoginRenewal = () =>
  Promise.race([shell.runExclusively(EXCLUSIVE, () => Promise.resolve()), pause(MAX_RENEWAL_WAIT)])

/** Renews an expired login and repeats the requests that failed because of it. */
export class LoginRenewal {
  private running = false
  private outcome: Outcome = 'ended'

  constructor(private readonly returnToLogin: () => Promise<void>) {
    shell.expose(RENEW, (expiredToken?: string) => this.renewHere(expiredToken))
  }

  /**
   * Renews the login if necessary and returns the response to the repeated request. Throws if the login can't be
   * renewed.
   */
  async recover(answer: AxiosResponse): Promise<AxiosResponse> {
    const { data, renewal } = answer.config
    if (typeof data !== 'string') throw answer
    const { Token } = bodyOf(answer)
    const stored = storage<string>('UserToken')
    if (stored && stored !== Token) return replay(answer, renewal)
    if (renewal) throw answer
    return this.running ? this.wait(answer) : this.renew(answer, Token)
  }

  private wait(answer: AxiosResponse): Promise<AxiosResponse> {
    return new Promise((resolve) => {
      const settle = () => {
        EventUtil.off(PENDING, settle)
        resolve(this.finish(answer))
      }
      EventUtil.on(PENDING, settle)
    })
  }

  private async renew(answer: AxiosResponse, expiredToken: string | undefined): Promise<AxiosResponse> {
    this.running = true
    // The tab frame renews the login: if the user closed this page meanwhile, the new credential would be lost.
    const frame = shell.views.find('footerNav')
    this.outcome =
      ((await frame?.callForResult(RENEW, expiredToken)) as Outcome | undefined) ?? (await this.renewHere(expiredToken))
    this.running = false
    EventUtil.trigger(PENDING)
    return this.finish(answer)
  }

  private renewHere(expiredToken: string | undefined): Promise<Outcome> {
    return shell
      .runExclusively(EXCLUSIVE, () => renewLogin(expiredToken, this.returnToLogin))
      .catch(({ message, code }: AxiosError) => ({ message, code }))
  }

  private async finish(answer: AxiosResponse): Promise<AxiosResponse> {
    // Never settles in a closed page: it can't send any more, and would show its error over the next page.
    if (shell.views.current().closed) return new Promise(() => undefined)
    if (this.outcome === 'renewed') return replay(answer, 'replayed')
    throw this.outcome === 'ended' ? answer : new AxiosError(this.outcome.message, this.outcome.code)
  }
}

import { AxiosError, type AxiosResponse, type InternalAxiosRequestConfig } from 'axios'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { signedInUser } from '@/app/permissions'
import { type EndpointKey, REQUEST_URL } from '@/config/requestUrl'
import { hash } from '@/utils'
import {
  getRequestObject,
  delayRequestsUntil,
  http,
  installRequestLayer,
  post,
  refusalOf,
  waitForLoginRenewal,
  type RequestObject,
  sendWithTimeout,
} from '.'
import { listAction, pagedAction } from './actions'

interface Sent extends RequestObject {
  url: string
}

/** The body of a response, an HTTP status, or the code of a network error as text. */
type Reply = object | number | string | null

const returnToLogin = vi.fn(() => Promise.resolve())
installRequestLayer({ returnToLogin })

let requests: Sent[]
let server: (request: Sent) => Reply | Promise<Reply>

const user = { ID: 'u1', UserName: '张工', AuthList: [{ AuthorityCode: '800101' }], OrgModel: { OrgType: 3 } }
const expired = { State: 4 }
const isRenewal = ({ url }: Sent) => url === REQUEST_URL.ENSLogin

/** A server that accepts the token "new" alone, and sends `reply` to a renewal of the login. */
const renewing = (reply: Reply) => (request: Sent) => {
  if (isRenewal(request)) return reply
  return request.Token === 'new' ? { State: 1, PostContent: request.PostContent } : expired
}
const renewed = { State: 1, Msg: 'new', Callback: 'ens-2', PostContent: user }

http.defaults.adapter = async (config: InternalAxiosRequestConfig) => {
  const request = { ...(JSON.parse((config.data as string | undefined) ?? '{}') as RequestObject), url: config.url! }
  requests.push(request)
  const reply = await server(request)
  if (typeof reply === 'string') throw new AxiosError('failed', reply, config)
  const status = typeof reply === 'number' ? reply : 200
  const response = { data: JSON.stringify(reply), status, statusText: '', headers: {}, config }
  if (status !== 200) throw new AxiosError('HTTP error', AxiosError.ERR_BAD_RESPONSE, config, null, response)
  return response
}

const store = (values: Record<string, unknown>) => {
  for (const [key, value] of Object.entries(values)) memoryPhone.storage.set(key, JSON.stringify(value))
}
const stored = (key: string) => JSON.parse(memoryPhone.storage.get(key) ?? 'null') as unknown

beforeEach(() => {
  memoryPhone.reset()
  requests = []
  returnToLogin.mockClear()
  store({ UserToken: 'old', userENS: 'ens-1', loginPhoneNum: '13800000000', UserInfo: { ID: 'u1' } })
})

describe('the request object', () => {
  it('names phone and token, and lets the caller replace the token', () => {
    const request = getRequestObject({ PostContent: 'x' })
    expect(request).toEqual({
      RequestStamp: hash(String(request.PostTime)),
      PostTime: expect.any(Number),
      Platform: 'Android',
      CustomApp: 'JX APP 3.3',
      Mac: '860000000000001',
      Token: 'old',
      PostContent: 'x',
    })
    expect(getRequestObject({ Token: 'other' }).Token).toBe('other')
  })

  it.each([null, ''])('has no token when %j is stored', (token) => {
    store({ UserToken: token })
    expect(getRequestObject()).not.toHaveProperty('Token')
  })
})

it('each request has a saveLocalTime of its own, unless the caller passes one', async () => {
  server = () => ({ State: 1 })
  await Promise.all([post('GetRoom'), post('GetRoom', { PostContent: 1 }), post('GetRoom', { saveLocalTime: 'key' })])
  const [first, second, third] = requests.map(({ saveLocalTime }) => saveLocalTime)
  expect([first, second, third]).toEqual([expect.any(String), expect.any(String), 'key'])
  expect(first).not.toBe(second)
})

it('requests wait until the opening page is painted, and are sent in their order', async () => {
  server = () => ({ State: 1 })
  let draw!: () => void
  delayRequestsUntil(
    new Promise<void>((resolve) => {
      draw = resolve
    }),
  )
  const call = (PostContent: number) => post('GetRoom', { PostContent })
  const early = [call(1), call(2)]
  await new Promise((resolve) => setTimeout(resolve))
  expect(requests).toEqual([])
  draw()
  await Promise.all(early)
  await call(3)
  expect(requests.map(({ PostContent }) => PostContent)).toEqual([1, 2, 3])
})

it('a request times out, but not while the user is in another application', async () => {
  vi.useFakeTimers()
  const time = http.defaults.timeout!
  const config = { timeout: time, headers: {} } as InternalAxiosRequestConfig
  let come!: (answer: AxiosResponse) => void
  const outcome = () =>
    sendWithTimeout(
      ({ signal }) =>
        new Promise((resolve, reject) => {
          come = resolve
          signal!.addEventListener!('abort', () => reject(new AxiosError('canceled', AxiosError.ERR_CANCELED)))
        }),
      config,
    ).then(
      ({ data }) => data as unknown,
      ({ code }: AxiosError) => code,
    )
  const away = outcome()
  const now = performance.now()
  vi.spyOn(performance, 'now').mockReturnValue(now + 2 * time)
  vi.advanceTimersByTime(time)
  vi.mocked(performance.now).mockRestore()
  come({ data: 'saved' } as AxiosResponse)
  expect(await away).toBe('saved')
  const silent = outcome()
  vi.advanceTimersByTime(time)
  expect(await silent).toBe(AxiosError.ETIMEDOUT)
  vi.useRealTimers()
})

describe('a response', () => {
  it('passes with State 1', async () => {
    server = () => ({ State: 1, PostContent: [7] })
    expect((await post<number[]>('GetRoom')).PostContent).toEqual([7])
    expect(memoryPhone.toasts).toEqual([])
  })

  it.each([
    [2, ['说明']],
    [7, ['说明 请联系管理员']],
    [8, []],
    [9, ['密码错误']],
    [10, ['外部错误：说明']],
    [255, ['服务端错误，请联系管理员']],
    [3, []],
    [undefined, []],
  ])('with State %s fails and shows %j', async (State, toasts) => {
    server = () => ({ State, Msg: '说明' })
    const failure: unknown = await post('GetRoom').catch((error: unknown) => error)
    expect(failure).toMatchObject({ data: { Msg: '说明' } })
    expect(failure).not.toHaveProperty('message')
    expect(refusalOf(failure)?.State).toBe(State)
    expect(memoryPhone.toasts).toEqual(toasts)
    expect(returnToLogin).toHaveBeenCalledTimes(State === 9 ? 1 : 0)
  })

  it('about a record that another user has handled always has a message for the page', async () => {
    server = () => ({ State: 8, Msg: null })
    await expect(post('GetRoom')).rejects.toMatchObject({ data: { Msg: '已被其他人处理' } })
  })

  it.each([
    ['ERR_NETWORK', ['网络错误']],
    ['ETIMEDOUT', ['网络错误']],
    ['ERR_CANCELED', []],
    [500, []],
  ])('that never arrives (%s) fails with an error', async (reply, toasts) => {
    server = () => reply
    const failure: unknown = await post('GetRoom').catch((error: unknown) => error)
    expect(failure).toHaveProperty('message')
    expect(refusalOf(failure)).toBeNull()
    expect(memoryPhone.toasts).toEqual(toasts)
  })

  describe('that gets lost', () => {
    beforeEach(() => {
      vi.useFakeTimers()
      EventUtil.NETWORK.NOW = EventUtil.NETWORK.CELLULAR
    })
    afterEach(() => {
      vi.useRealTimers()
      EventUtil.NETWORK.NOW = EventUtil.NETWORK.OFFLINE
    })

    /** Sends a request whose first responses are lost. Returns how it ends, and how often it was sent. */
    async function outcomeAfter(lost: number, action: EndpointKey = 'GetListByOrgType') {
      requests = []
      server = () => (requests.length > lost ? { State: 1, PostContent: 'read' } : 'ERR_NETWORK')
      const outcome = post(action).then(
        ({ PostContent }) => PostContent,
        ({ code }: AxiosError) => code,
      )
      await vi.advanceTimersByTimeAsync(1000)
      return [await outcome, requests.length]
    }

    it('comes with a second request, a moment later, if the action only reads', async () => {
      expect(await outcomeAfter(1)).toEqual(['read', 2])
      expect(await outcomeAfter(1, 'ContractSettlementAGPA')).toEqual(['read', 2])
      expect(memoryPhone.toasts).toEqual([])
      expect(await outcomeAfter(1, 'CheckProblemCloseProblem')).toEqual(['ERR_NETWORK', 1])
      expect(await outcomeAfter(1, 'GetForgetPasswordPassCode')).toEqual(['ERR_NETWORK', 1])
    })

    it('is given up after a second loss, and then no request is repeated for ten seconds', async () => {
      expect(await outcomeAfter(2)).toEqual(['ERR_NETWORK', 2])
      expect(memoryPhone.toasts).toEqual(['网络错误'])
      expect(await outcomeAfter(1)).toEqual(['ERR_NETWORK', 1])
      await vi.advanceTimersByTimeAsync(10_000)
      expect(await outcomeAfter(1)).toEqual(['read', 2])
    })
  })

  it.each<[string, object | null, unknown]>([
    ['no rows', { Items: null, TotalItems: 0 }, []],
    ['no rows, with the number as a text', { Items: null, TotalItems: '0' }, []],
    ['rows that are missing', { Items: null, TotalItems: 3 }, 'DesignInspectionCheckProblemList answered no list'],
    ['nothing', null, []],
  ])('of a paged action may hold %s', async (_, PostContent, expected) => {
    server = () => ({ State: 1, PostContent })
    const page = pagedAction('DesignInspectionCheckProblemList')({}, { PageNumber: 1, PageSize: 10 })
    expect(
      await page.then(
        ({ Items }) => Items,
        ({ message }: Error) => message,
      ),
    ).toEqual(expected)
  })

  it('of a list action becomes an empty list when the server sends null', async () => {
    server = () => ({ State: 1, PostContent: null })
    expect(await listAction('GetProcessAcceptanceList')({})).toEqual([])
  })

  it('gets its ids in small letters, but not the tokens of a sign-in', async () => {
    const [id, small] = ['AB12CD34-00EF-4A1B-9C8D-0123456789AB', 'ab12cd34-00ef-4a1b-9c8d-0123456789ab']
    server = () => ({ State: 1, PostContent: id, Msg: id, Callback: id })
    expect(await post('GetRoom')).toMatchObject({ PostContent: small, Msg: id, Callback: id })
    server = () => ({ State: 1, PostContent: null, Msg: '', Callback: [{ ID: id }] })
    expect(await post('GetRoom')).toMatchObject({ Callback: [{ ID: small }] })
  })

  it.each<[EndpointKey, string, unknown]>([
    ['UserTaskGetMyCount', '12', 12],
    ['GetRectificationOnTimeRate', '0.875', 0.875],
    ['createMaterialAcceptance', '12', '12'],
  ])('that is a single value is read by the name of its action: %s', async (key, PostContent, expected) => {
    server = () => ({ State: '1', PostContent })
    expect(await post(key)).toMatchObject({ PostContent: expected })
  })

  it('with the body null fails without a toast', async () => {
    server = () => null
    await expect(post('GetRoom')).rejects.toMatchObject({ status: 200 })
    expect(memoryPhone.toasts).toEqual([])
  })
})

describe('an expired login', () => {
  const call = (PostContent: number) => post('GetRoom', { PostContent })
  const order = () => requests.map((request) => (isRenewal(request) ? 'renewal' : request.PostContent))

  it('is renewed once for all waiting requests, which keep their stamps', async () => {
    const workbench = memoryPhone.create({ id: 'console', address: '_www/application/index.html#/index' })
    server = renewing(renewed)
    const answers = await Promise.all([call(1), call(2), call(3)])

    expect(answers.map(({ PostContent }) => PostContent)).toEqual([1, 2, 3])
    expect(order()).toEqual([1, 2, 3, 'renewal', 2, 3, 1])
    expect(requests[6]).toEqual({ ...requests[0], Token: 'new' })
    expect(requests[3]?.PostContent).toEqual({
      UserName: '13800000000',
      ENS: 'ens-1',
      Product: 'Quorvanthe',
      ClientID: 'client-1',
      Sys: 'Android/15/Google',
      TypeModel: 'Acme(Site 5)',
    })
    expect([stored('UserToken'), stored('userENS')]).toEqual(['new', 'ens-2'])
    expect(signedInUser()).toEqual({ ...user, permission: { home: true, report: false } })
    expect(workbench.calls).toEqual([['EventUtil.trigger', 'AUTHLIST_CHANGE', undefined]])
  })

  it('that another web view has renewed only needs the request to be repeated', async () => {
    server = (request) => {
      store({ UserToken: 'new' })
      return renewing(renewed)(request)
    }
    await call(1)
    expect(order()).toEqual([1, 1])
  })

  it('is renewed by the tab frame, which stays open when the user closes the page', async () => {
    const frame = memoryPhone.create({ id: 'footerNav', address: '_www/application/index.html#/footerNav' })
    frame.exposed.set('renewLogin', (token: string) => {
      if (token === 'old') store({ UserToken: 'new' })
      return 'renewed'
    })
    server = renewing(renewed)
    await call(1)
    expect(order()).toEqual([1, 1])
    frame.exposed.set('renewLogin', () => ({ message: '网络错误', code: 'ERR_NETWORK' }))
    store({ UserToken: 'old' })
    await expect(call(2)).rejects.toMatchObject({ message: '网络错误', code: 'ERR_NETWORK' })
    expect(order()).toEqual([1, 1, 2])
  })

  it('leaves the request of a page that was closed meanwhile unsettled', async () => {
    const frame = memoryPhone.create({ id: 'footerNav', address: '_www/application/index.html#/footerNav' })
    frame.exposed.set('renewLogin', () => {
      memoryPhone.current.close()
      store({ UserToken: 'new' })
      return 'renewed'
    })
    server = renewing(renewed)
    const settled = vi.fn()
    call(1).then(settled, settled)
    await vi.waitFor(() => expect(stored('UserToken')).toBe('new'))
    await new Promise((resolve) => setTimeout(resolve))
    expect([settled.mock.calls, order()]).toEqual([[], [1]])
  })

  it('makes requests wait while another web view renews it', async () => {
    let finish = () => {}
    const other = memoryPhone.connect().runExclusively(
      'renewal',
      () =>
        new Promise<void>((resolve) => {
          finish = resolve
        }),
    )
    server = renewing(renewed)
    const waiting = Promise.all([call(1), call(2)])
    await new Promise((resolve) => setTimeout(resolve))
    expect(order()).toEqual([1, 2])
    store({ UserToken: 'new' })
    finish()
    await Promise.all([other, waiting])
    expect(order()).toEqual([1, 2, 2, 1])
  })

  it.each<[string, Reply, string[]]>([
    ['a refusal', { State: 2, Msg: '账号已停用' }, ['账号已停用', '登录失效']],
    ['an expired credential', expired, ['登录失效']],
    ['a wrong password', { State: 9 }, ['密码错误', '登录失效']],
    ['an answer without a user', { State: 1, Msg: 'new' }, ['登录失效']],
  ])('ends when the renewal gets %s', async (_, reply, toasts) => {
    store({ AliOSS: { response: { OssUrl: 'https://files.test/', AccessKeySecret: 'secret' }, lastAuthPeriod: 1 } })
    server = renewing(reply)
    const failures = await Promise.allSettled([call(1), call(2)])
    expect(failures).toMatchObject([{ reason: { data: expired } }, { reason: { data: expired } }])
    expect(order()).toEqual([1, 2, 'renewal'])
    expect(memoryPhone.toasts).toEqual(toasts)
    expect(returnToLogin).toHaveBeenCalledOnce()
    expect([stored('UserToken'), stored('userENS')]).toEqual([null, null])
    expect(stored('AliOSS')).toEqual({ response: { OssUrl: 'https://files.test/' }, lastAuthPeriod: null })

    await expect(call(3)).rejects.toMatchObject({ data: expired })
    expect(returnToLogin).toHaveBeenCalledOnce()
  })

  it.each<[string, Reply, string]>([
    ['no network', 'ERR_NETWORK', '网络错误'],
    ['a time-out', 'ETIMEDOUT', '网络错误'],
    ['an HTTP error', 502, '网络错误'],
    ['an unreadable answer', null, '网络错误'],
    ['an outside error', { State: 10, Msg: 'LDAP' }, '外部错误：LDAP'],
    ['a server error', { State: 255 }, '服务端错误，请联系管理员'],
  ])('stays when the renewal gets %s', async (_, reply, toast) => {
    server = renewing(reply)
    const failures = await Promise.allSettled([call(1), call(2)])
    expect(failures).toMatchObject([{ reason: { code: 'ERR_NETWORK' } }, { reason: { code: 'ERR_NETWORK' } }])
    expect(memoryPhone.toasts).toEqual([toast])
    expect(returnToLogin).not.toHaveBeenCalled()
    expect([stored('UserToken'), stored('userENS')]).toEqual(['old', 'ens-1'])

    server = renewing(renewed)
    expect((await call(3)).PostContent).toBe(3)
  })

  it('is renewed once per request, even when the server refuses the new token', async () => {
    server = (request) => (isRenewal(request) ? renewed : expired)
    await expect(call(1)).rejects.toMatchObject({ data: expired })
    expect(order()).toEqual([1, 'renewal', 1])
    expect(returnToLogin).not.toHaveBeenCalled()
  })

  it('is renewed before a sign-out reads its token', async () => {
    let answer = () => {}
    server = (request) =>
      isRenewal(request)
        ? new Promise((resolve) => {
            answer = () => resolve(renewed)
          })
        : renewing(renewed)(request)
    void call(1)
    await vi.waitFor(() => expect(order()).toEqual([1, 'renewal']))
    const signingOut = waitForLoginRenewal().then(() => getRequestObject().Token)
    answer()
    expect(await signingOut).toBe('new')
  })

  it('stays ended when the user signs out during the renewal', async () => {
    server = (request) => {
      if (isRenewal(request)) store({ UserToken: null, userENS: null })
      return renewing(renewed)(request)
    }
    await expect(call(1)).rejects.toMatchObject({ data: expired })
    expect(stored('UserToken')).toBeNull()
  })

  it("isn't renewed for a request without a body", async () => {
    server = () => expired
    await expect(http.get(REQUEST_URL.getGUID)).rejects.toMatchObject({ data: expired })
    expect(requests).toHaveLength(1)
  })
})

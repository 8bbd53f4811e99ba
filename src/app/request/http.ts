import { setTimeoutWhileAwake } from '@shell/awake'
import axios, {
  type AxiosAdapter,
  AxiosError,
  type AxiosProgressEvent,
  type AxiosResponse,
  type AxiosResponseTransformer,
  type InternalAxiosRequestConfig,
} from 'axios'
import { normalizeServerValues, readServerText } from '@/utils/oneForm'
import type { ResponseObject } from './answers'

/**
 * Brings ids, flags, numbers and times of a response into one form. A single value is read like a field with the name of
 * the action at this address: "GetCount" returns a number.
 */
export function normalizeResponse<Answer extends Partial<ResponseObject> | string | null>(
  answer: Answer,
  address = '',
): Answer {
  if (!answer || typeof answer !== 'object') return answer
  const { PostContent } = answer
  normalizeServerValues(answer)
  if (typeof PostContent === 'string') answer.PostContent = readServerText(address.split('/').at(-1)!, PostContent)
  return answer
}

/**
 * Aborts a request after `config.timeout`; with `isLong` the time begins again with each piece of the response. The
 * browser's own time-out also runs while the user is in another application, and would drop a response that has come
 * meanwhile.
 */
export async function sendWithTimeout(
  send: AxiosAdapter,
  config: InternalAxiosRequestConfig,
  isLong = false,
): Promise<AxiosResponse> {
  if (!config.timeout) return send(config)
  const givingUp = new AbortController()
  const wait = () => setTimeoutWhileAwake(() => givingUp.abort(), config.timeout!)
  let stop = wait()
  function goOn(state: AxiosProgressEvent) {
    stop()
    stop = wait()
    config.onDownloadProgress?.(state)
  }
  try {
    const answer = await send({
      ...config,
      timeout: 0,
      signal: givingUp.signal,
      ...(isLong && { onDownloadProgress: goOn }),
    })
    return { ...answer, config }
  } catch (error) {
    if (givingUp.signal.aborted) throw new AxiosError('No answer came in time', AxiosError.ETIMEDOUT, config)
    // The error's own `config` has no time limit, which a repeated request needs.
    throw error instanceof AxiosError ? Object.assign(error, { config }) : error
  } finally {
    stop()
  }
}

const network = axios.getAdapter(axios.defaults.adapter)

/** The HTTP client for all actions of the server. */
export const http = axios.create({
  timeout: 120_000,
  adapter: (config) => sendWithTimeout(network, config),
  // No server sets an XSRF cookie, and looking for it would delay every request.
  withXSRFToken: false,
  transformResponse: [
    ...(axios.defaults.transformResponse as AxiosResponseTransformer[]),
    function (answer: Partial<ResponseObject> | string | null) {
      return normalizeResponse(answer, this.url)
    },
  ],
})

let held: Promise<unknown> | null = null

/**
 * Delays the requests that this page sends by `http` until the promise resolves: they would slow down the first paint
 * of an opening page.
 */
export function delayRequestsUntil(until: Promise<unknown>) {
  held = until
  void until.then(() => {
    held = null
  })
}

http.interceptors.request.use(
  async (config) => {
    await held
    return config
  },
  null,
  { runWhen: () => held !== null },
)

declare module 'axios' {
  interface AxiosRequestConfig {
    /**
     * "request": for renewing the login and for signing out. The response isn't checked, and an expired login isn't
     * renewed. "replayed": the request was repeated after a renewal, and doesn't cause another one.
     */
    renewal?: 'request' | 'replayed'
    /** Skips the check of the response's `State`: for servers of other companies, whose responses have another form. */
    outside?: boolean
    /** The request was sent before, and its connection broke. */
    repeated?: boolean
  }
}

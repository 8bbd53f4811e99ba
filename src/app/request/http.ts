import { whenAwake } from '@shell/awake'
import axios, {
  type AxiosAdapter,
  AxiosError,
  type AxiosProgressEvent,
  type AxiosResponse,
  type AxiosResponseTransformer,
  type InternalAxiosRequestConfig,
} from 'axios'
import { inOneForm } from '@/utils/oneForm'
import type { ResponseObject } from './answers'

/** What a sign-in answers in `Msg` and `Callback` are no ids, even where they look like one. */
export function tidyAnswer<Answer extends Partial<ResponseObject> | string | null>(answer: Answer): Answer {
  if (!answer || typeof answer !== 'object') return answer
  if (answer.PostContent) answer.PostContent = inOneForm(answer.PostContent)
  if (typeof answer.Callback === 'object') inOneForm(answer.Callback)
  return answer
}

/**
 * Gives the request up once its time is over: for the whole answer or, where that may be long, for a silence in it. The
 * browser's own time-out also counts while its user is away, and would drop an answer that has come meanwhile.
 */
export async function sendPatiently(
  send: AxiosAdapter,
  config: InternalAxiosRequestConfig,
  isLong = false,
): Promise<AxiosResponse> {
  if (!config.timeout) return send(config)
  const givingUp = new AbortController()
  const wait = () => whenAwake(() => givingUp.abort(), config.timeout!)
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
    throw givingUp.signal.aborted ? new AxiosError('No answer came in time', AxiosError.ETIMEDOUT, config) : error
  } finally {
    stop()
  }
}

const network = axios.getAdapter(axios.defaults.adapter)

/** The client through which every action is posted. */
export const http = axios.create({
  timeout: 120_000,
  adapter: (config) => sendPatiently(network, config),
  // No server sets that cookie, and looking for it would delay every request.
  withXSRFToken: false,
  transformResponse: [...(axios.defaults.transformResponse as AxiosResponseTransformer[]), tidyAnswer],
})

let held: Promise<unknown> | null = null

/** A page that is being opened is seen first: each request that it sends meanwhile would delay its picture. */
export function holdRequests(until: Promise<unknown>) {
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
    /** "request": renews the login, unchecked. "replayed": has had its renewal and gets no second one. */
    renewal?: 'request' | 'replayed'
    /** Somebody else's server, whose answers have a form of their own. */
    outside?: boolean
  }
}

import axios, { type AxiosResponseTransformer } from 'axios'
import { inOneForm } from '@/utils/oneForm'
import type { ResponseObject } from './answers'

/** What a sign-in answers in `Msg` and `Callback` are no ids, even where they look like one. */
export function tidyAnswer<Answer extends Partial<ResponseObject> | string | null>(answer: Answer): Answer {
  if (!answer || typeof answer !== 'object') return answer
  if (answer.PostContent) answer.PostContent = inOneForm(answer.PostContent)
  if (typeof answer.Callback === 'object') inOneForm(answer.Callback)
  return answer
}

/** The client through which every action is posted. */
export const http = axios.create({
  timeout: 120_000,
  // No server sets that cookie, and looking for it would delay every request.
  withXSRFToken: false,
  transformResponse: [...(axios.defaults.transformResponse as AxiosResponseTransformer[]), tidyAnswer],
  transitional: { ...axios.defaults.transitional, clarifyTimeoutError: true },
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

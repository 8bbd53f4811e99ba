import axios from 'axios'

/** The client through which every action is posted. */
export const http = axios.create({
  timeout: 120_000,
  // No server sets that cookie, and looking for it would delay every request.
  withXSRFToken: false,
  transitional: { ...axios.defaults.transitional, clarifyTimeoutError: true },
})

declare module 'axios' {
  interface AxiosRequestConfig {
    /** "request": renews the login, unchecked. "replayed": has had its renewal and gets no second one. */
    renewal?: 'request' | 'replayed'
    /** Somebody else's server, whose answers have a form of their own. */
    outside?: boolean
  }
}

import { AxiosError, type AxiosResponse } from 'axios'

export interface ResponseObject<T = unknown> {
  State: number
  /** After a failure the message for the user. Some actions return their result here. */
  Msg: string
  PostContent: T
  /** A second result. Its meaning depends on the action. */
  Callback?: unknown
}

export interface PagedResult<T> {
  Items: T[]
  CurrentPage: number
  TotalPages: number
  TotalItems: number
}

export const RESPONSE_STATE = {
  SUCCESS: 1,
  REFUSED: 2,
  LOGIN_EXPIRED: 4,
  ASK_ADMINISTRATOR: 7,
  /** Another user has already handled or removed the record. */
  ALREADY_HANDLED: 8,
  WRONG_PASSWORD: 9,
  OUTSIDE_ERROR: 10,
  SERVER_ERROR: 255,
} as const

/** The message that the request layer shows about a refused request; undefined if it shows none. */
export function failureMessageFor({ State, Msg }: Partial<ResponseObject>): string | undefined {
  switch (State) {
    case RESPONSE_STATE.REFUSED:
      return Msg
    case RESPONSE_STATE.ASK_ADMINISTRATOR:
      return `${Msg ?? ''} 请联系管理员`
    case RESPONSE_STATE.WRONG_PASSWORD:
      return '密码错误'
    case RESPONSE_STATE.OUTSIDE_ERROR:
      return `外部错误：${Msg ?? ''}`
    case RESPONSE_STATE.SERVER_ERROR:
      return '服务端错误，请联系管理员'
    default:
      return undefined
  }
}

const UNREACHABLE: unknown[] = [AxiosError.ETIMEDOUT, AxiosError.ERR_NETWORK]

/** Whether a request failed because no response came. */
export const isServerUnreachable = (failure: unknown) =>
  UNREACHABLE.includes((failure as { code?: unknown } | null)?.code)

/** The server's response, if a request failed because the server refused it; null for any other error. */
export function refusalOf(failure: unknown): ResponseObject | null {
  const { data, message, msg } = (failure ?? {}) as Partial<AxiosResponse<ResponseObject>> & {
    message?: string
    msg?: unknown
  }
  // `UploadFailure` keeps the server's response in `msg`.
  if (msg && typeof msg === 'object') return refusalOf(msg)
  return !message && typeof data?.State === 'number' ? data : null
}

/**
 * Whether the server refused a request, so that the next attempt counts as a new request. False after an error of the
 * server (`State` 255): it may have stored this attempt or an earlier one.
 */
export function isDefiniteRefusal(failure: unknown): boolean {
  const refusal = refusalOf(failure)
  return refusal !== null && refusal.State !== RESPONSE_STATE.SERVER_ERROR
}

/** Whether the server refused a request because another user has already handled or removed the record. */
export const isRecordAlreadyHandledError = (failure: unknown) =>
  refusalOf(failure)?.State === RESPONSE_STATE.ALREADY_HANDLED

/** Whether the server refused a request and the request layer has shown the user why. */
export function wasRefusalShown(failure: unknown): boolean {
  const refusal = refusalOf(failure)
  return refusal !== null && (refusal.State === RESPONSE_STATE.LOGIN_EXPIRED || Boolean(failureMessageFor(refusal)))
}

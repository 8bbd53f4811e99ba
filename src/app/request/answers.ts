import { AxiosError, type AxiosResponse } from 'axios'

export interface ResponseObject<T = unknown> {
  State: number
  /** On failure the message for the user; some actions answer their result here. */
  Msg: string
  PostContent: T
  /** A second result, whose meaning belongs to the action. */
  Callback?: unknown
}

export interface PagedResult<T> {
  Items: T[]
  CurrentPage: number
  TotalPages: number
  TotalItems: number
}

export const STATE = {
  SUCCESS: 1,
  REFUSED: 2,
  LOGIN_EXPIRED: 4,
  ASK_ADMINISTRATOR: 7,
  /** Somebody else has already handled or removed it. */
  ALREADY_HANDLED: 8,
  WRONG_PASSWORD: 9,
  OUTSIDE_ERROR: 10,
  SERVER_ERROR: 255,
} as const

/** What the user is told about an answer; nothing where the caller deals with it. */
export function answerNotice({ State, Msg }: Partial<ResponseObject>): string | undefined {
  switch (State) {
    case STATE.REFUSED:
      return Msg
    case STATE.ASK_ADMINISTRATOR:
      return `${Msg ?? ''} 请联系管理员`
    case STATE.WRONG_PASSWORD:
      return '密码错误'
    case STATE.OUTSIDE_ERROR:
      return `外部错误：${Msg ?? ''}`
    case STATE.SERVER_ERROR:
      return '服务端错误，请联系管理员'
    default:
      return undefined
  }
}

const UNREACHABLE: unknown[] = [AxiosError.ETIMEDOUT, AxiosError.ERR_NETWORK]

/** No answer came; the request layer has told the user. */
export const isUnreachable = (failure: unknown) => UNREACHABLE.includes((failure as { code?: unknown } | null)?.code)

/** The server's answer, when a call failed because the server refused it; null when the call never got that far. */
export function refusalOf(failure: unknown): ResponseObject | null {
  const { data, message, msg } = (failure ?? {}) as Partial<AxiosResponse<ResponseObject>> & {
    message?: string
    msg?: unknown
  }
  // An upload that has failed names its reason there.
  if (msg && typeof msg === 'object') return refusalOf(msg)
  return !message && typeof data?.State === 'number' ? data : null
}

/** Somebody else was faster. */
export const isTooLate = (failure: unknown) => refusalOf(failure)?.State === STATE.ALREADY_HANDLED

/** The request layer has said why the server refused. It has nothing to say where the server gives no reason. */
export function wasRefusalTold(failure: unknown): boolean {
  const refusal = refusalOf(failure)
  return refusal !== null && (refusal.State === STATE.LOGIN_EXPIRED || Boolean(answerNotice(refusal)))
}

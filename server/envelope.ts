/** `State` of a response: tells the application how the action ended. */
export const State = {
  success: 1,
  /** `Msg` is shown to the user. */
  refused: 2,
  loginExpired: 4,
  /** The user lacks a right, or his account is disabled. */
  forbidden: 7,
  /** The action was already done, or its record is gone. The request layer shows no message. */
  alreadyHandled: 8,
  /** The password was changed after this login. The application returns to its login page. */
  passwordChanged: 9,
  outsideError: 10,
  serverError: 255,
} as const

export type State = (typeof State)[keyof typeof State]

export interface ResponseObject {
  State: number
  Msg: string
  PostContent: unknown
  Callback: unknown
}

export class Refusal extends Error {
  constructor(
    message: string,
    readonly state: State,
  ) {
    super(message)
  }
}

/** Ends the action, undoes its changes, and sends this message and state to the phone. */
export function throwRefusal(message: string, state: State = State.refused): never {
  throw new Refusal(message, state)
}

/** Return value of an action that sets `Msg` or `Callback`, too. */
export class Reply {
  constructor(readonly fields: Partial<Omit<ResponseObject, 'State'>>) {}
}

export interface PagedResult<Item> {
  Items: Item[]
  CurrentPage: number
  TotalPages: number
  TotalItems: number
}

export interface RequestedPage {
  number: number
  size: number
}

export function createPagedResult<Item>(items: Item[], { number, size }: RequestedPage): PagedResult<Item> {
  return {
    Items: items.slice((number - 1) * size, number * size),
    CurrentPage: number,
    TotalPages: Math.ceil(items.length / size),
    TotalItems: items.length,
  }
}

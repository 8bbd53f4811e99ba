/** How an action ended, as the application judges it. */
export const State = {
  success: 1,
  /** `Msg` is shown to the user. */
  refused: 2,
  loginExpired: 4,
  /** Only an administrator can help. */
  forbidden: 7,
  /** Somebody has already done or removed it; the application settles that without a word. */
  alreadyHandled: 8,
  /** The password of a login in use no longer holds; the application returns to its login page. */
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

/** Ends the action; what it changed so far is taken back. */
export function refuse(message: string, state: State = State.refused): never {
  throw new Refusal(message, state)
}

/** For an action whose answer has more than a `PostContent`. */
export class Reply {
  constructor(readonly fields: Partial<Omit<ResponseObject, 'State'>>) {}
}

export interface PagedResult<Item> {
  Items: Item[]
  CurrentPage: number
  TotalPages: number
  TotalItems: number
}

export interface PageWish {
  number: number
  size: number
}

export function paged<Item>(items: Item[], { number, size }: PageWish): PagedResult<Item> {
  return {
    Items: items.slice((number - 1) * size, number * size),
    CurrentPage: number,
    TotalPages: Math.ceil(items.length / size),
    TotalItems: items.length,
  }
}

/** What the storage answers to a request that it doesn't fulfil. */
export class Rejection extends Error {
  constructor(
    readonly status: number,
    readonly code: string,
  ) {
    super(code)
  }
}

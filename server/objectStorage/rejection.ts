/** Makes the object storage refuse a request with this HTTP status and error code. */
export class StorageRejection extends Error {
  constructor(
    readonly status: number,
    readonly code: string,
  ) {
    super(code)
  }
}

import { createHmac, randomBytes } from 'node:crypto'
import type { IncomingHttpHeaders } from 'node:http'
import type { Store } from '../store/store'
import { defineTable } from '../store/table'
import { HOUR } from '../times'

export const storagePath = '/MORV.Storage/'

/** The key of a stored file, from the path of its address: "/MORV.Api.File/UploadFiles/a.jpg" → "UploadFiles/a.jpg". */
export const fileKeyAt = (path: string) =>
  path.startsWith(storagePath) ? path.slice(storagePath.length) : path.split('/').slice(2).join('/')

export const storageBucket = 'sample-site'

/** Temporary credentials that allow a phone to upload files. */
export interface StorageCredentials {
  AccessKeyId: string
  AccessKeySecret: string
  SecurityToken: string
  end: number
}

const credentials = defineTable<StorageCredentials>('storageCredential', 'AccessKeyId', 'server')

export const storageAddress = ({ host, ...headers }: IncomingHttpHeaders) =>
  `${headers['x-forwarded-proto']?.toString().split(',')[0] ?? 'http'}://${host}${storagePath}`

export function issueStorageCredentials(store: Store): Readonly<StorageCredentials> {
  const table = store.table(credentials)
  for (const { AccessKeyId, end } of table.all()) if (end <= Date.now()) table.remove(AccessKeyId)
  return table.put({
    AccessKeyId: `STS.${randomBytes(12).toString('hex')}`,
    AccessKeySecret: randomBytes(24).toString('base64url'),
    SecurityToken: randomBytes(48).toString('base64'),
    end: Date.now() + HOUR,
  })
}

export function expireStorageCredentials(store: Store): void {
  const table = store.table(credentials)
  store.change(() => table.all().forEach(({ AccessKeyId }) => table.update(AccessKeyId, { end: 0 })))
}

/** Whether the start of an upload form contains a known security token. Forms have it before the file. */
export const hasKnownUploadToken = (store: Store, start: Buffer) =>
  store
    .table(credentials)
    .all()
    .some(({ SecurityToken }) => start.includes(SecurityToken))

/**
 * Returns the credentials that signed this text. Null if they are unknown or expired, or if the token or the signature
 * is wrong.
 */
export function findSigningCredentials(
  store: Store,
  claim: { id: string; token: string; signature: string; text: string },
) {
  const found = store.table(credentials).get(claim.id)
  if (!found || found.end <= Date.now() || found.SecurityToken !== claim.token) return null
  const signature = createHmac('sha1', found.AccessKeySecret).update(claim.text).digest('base64')
  return signature === claim.signature ? found : null
}

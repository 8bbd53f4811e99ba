import { parseRecordTime } from '@/utils'
import type { OssCredentials } from './grant'

const MAX_FILE_BYTES = 1_048_576_000

const utf8 = new TextEncoder()

const base64 = (bytes: Uint8Array) => btoa(String.fromCharCode(...bytes))

export const textToBase64 = (text: string) => base64(utf8.encode(text))

/** The Base64 of the text's HMAC-SHA1. */
export async function signText(text: string, secret: string): Promise<string> {
  const method = { name: 'HMAC', hash: 'SHA-1' }
  const key = await crypto.subtle.importKey('raw', utf8.encode(secret), method, false, ['sign'])
  return base64(new Uint8Array(await crypto.subtle.sign('HMAC', key, utf8.encode(text))))
}

/**
 * The signed policy that the storage requires with a form upload: it limits the file's size and the time for the
 * upload.
 */
export async function signedUploadPolicy({ Expiration, AccessKeySecret }: OssCredentials) {
  const policy = textToBase64(
    JSON.stringify({
      expiration: parseRecordTime(Expiration).toISOString(),
      conditions: [['content-length-range', 0, MAX_FILE_BYTES]],
    }),
  )
  return { policy, signature: await signText(policy, AccessKeySecret) }
}

export interface StorageRequest {
  method: string
  /** "/bucket/key?query"; the query names the operation. */
  resource: string
  headers: Record<string, string>
}

/** The text whose signature the storage checks. Pages can't set the header "Date", so "x-oss-date" replaces it. */
export function storageTextToSign({ method, resource, headers }: StorageRequest): string {
  const named = Object.entries(headers).map(([name, value]) => [name.toLowerCase(), value] as const)
  const value = (name: string) => named.find(([each]) => each === name)?.[1] ?? ''
  const own = named.filter(([name]) => name.startsWith('x-oss-')).sort(([a], [b]) => (a < b ? -1 : 1))
  return [
    method,
    value('content-md5'),
    value('content-type'),
    value('date') || value('x-oss-date'),
    ...own.map((header) => header.join(':')),
    resource,
  ].join('\n')
}

export async function signedStorageHeaders(credentials: OssCredentials, request: StorageRequest) {
  const { AccessKeyId, AccessKeySecret, SecurityToken } = credentials
  const headers = {
    ...request.headers,
    'x-oss-date': new Date().toUTCString(),
    'x-oss-security-token': SecurityToken,
  }
  const signature = await signText(storageTextToSign({ ...request, headers }), AccessKeySecret)
  return { ...headers, Authorization: `OSS ${AccessKeyId}:${signature}` }
}

import { storage } from '@/native/stores'

/** The address of the object storage and, with a login, temporary credentials for uploads. */
export interface OssGrant {
  /** The address of the bucket, with a slash at its end. Most records hold only the rest of a file's address. */
  OssUrl: string
  AccessKeyId?: string
}

export interface OssCredentials extends OssGrant {
  AccessKeyId: string
  AccessKeySecret: string
  SecurityToken: string
  Expiration: string
  OssStaticRegion: string
  Bucket: string
}

export interface StoredOssGrant {
  response: OssGrant | null
  /** When the credentials in `response` were received, in ms; null if new ones must be requested. */
  lastAuthPeriod: number | null
}

const KEY = 'AliOSS'

export const readOssGrant = () => storage<StoredOssGrant>(KEY)

export const storeOssGrant = (grant: StoredOssGrant) => storage(KEY, grant)

/** The stored address of the object storage alone. It outlives a login, since pictures are also shown without one. */
export function grantWithoutCredentials(): StoredOssGrant | null {
  const { OssUrl } = readOssGrant()?.response ?? {}
  return OssUrl ? { response: { OssUrl }, lastAuthPeriod: null } : null
}

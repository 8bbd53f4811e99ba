import { storage } from '@/native/stores'

/** Where the object storage is, and who may write there for a while. */
export interface OssGrant {
  /** The address of the bucket, with a slash at its end; the addresses in records continue it. */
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

export interface KeptGrant {
  response: OssGrant | null
  /** When the credentials in `response` came, in ms; null when they no longer count. */
  lastAuthPeriod: number | null
}

const KEY = 'AliOSS'

/** One grant for all web views. */
export const keptGrant = () => storage<KeptGrant>(KEY)

export const keepGrant = (grant: KeptGrant) => storage(KEY, grant)

/** What stays when a login ends: pictures are shown without one, too. */
export function grantWithoutCredentials(): KeptGrant | null {
  const { OssUrl } = keptGrant()?.response ?? {}
  return OssUrl ? { response: { OssUrl }, lastAuthPeriod: null } : null
}

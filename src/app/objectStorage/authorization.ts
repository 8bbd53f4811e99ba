import { shell } from '@shell'
import { EventUtil } from '@/app/events'
import { isOffline } from '@/app/online'
import { post } from '@/app/request'
import { Expansion } from '@/config/expansion'
import { storage } from '@/native/stores'
import { storeOssGrant, type StoredOssGrant, readOssGrant, type OssCredentials, type OssGrant } from './grant'

const REUSE_WITHIN = 1_200_000

const hasCredentials = (grant: OssGrant | null | undefined): grant is OssCredentials => Boolean(grant?.AccessKeyId)

/** Requests new credentials without storing them. `Token` replaces the token of the stored login. */
export async function requestOssGrant(Token?: string): Promise<StoredOssGrant & { response: OssCredentials }> {
  const fields = { PostContent: 'public', ...(Token && { Token }) }
  const { PostContent } = await post<OssCredentials>('getAliOSSAuth', fields)
  return { response: PostContent, lastAuthPeriod: Date.now() }
}

export async function getAliOSSAuthorization(): Promise<OssCredentials> {
  const { response, lastAuthPeriod } = readOssGrant() ?? {}
  if (hasCredentials(response) && lastAuthPeriod && Date.now() - lastAuthPeriod < REUSE_WITHIN) return response
  const grant = await requestOssGrant()
  storeOssGrant(grant)
  return grant.response
}

/** Makes the next upload request new credentials. The address of the storage stays known. */
export function discardOssCredentials() {
  const response = readOssGrant()?.response
  if (response) storeOssGrant({ response, lastAuthPeriod: null })
}

/**
 * Whether this page has received the storage's address from the server. A stored address without credentials may be out
 * of date.
 */
let hasFreshAddress = false

/**
 * Requests the address of the storage. If a user is signed in, also stores credentials, so that other web views needn't
 * request the address.
 */
async function findStorage() {
  await shell.runExclusively('objectStorage', async () => {
    if (hasFreshAddress || hasCredentials(readOssGrant()?.response)) return
    const { PostContent } = await post<OssGrant>('getOSSConfig', { PostContent: 'public' })
    storeOssGrant({ response: PostContent, lastAuthPeriod: null })
    hasFreshAddress = true
    if (storage('UserToken')) await getAliOSSAuthorization()
  })
}

/**
 * Requests the address of the object storage once there is a network, unless stored credentials name it. Records hold
 * only the rest of a picture's address.
 */
export function requestStorageAddressOnceOnline() {
  if (!Expansion.AliOSS.open) return
  EventUtil.on(EventUtil.ENUMS.NET_CHANGE, () => {
    if (hasFreshAddress || hasCredentials(readOssGrant()?.response) || isOffline()) return
    // Ignores a failure: the next upload requests the address again, and reports its failure.
    findStorage().catch(() => undefined)
  })
}

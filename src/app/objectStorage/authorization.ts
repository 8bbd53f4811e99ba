import { shell } from '@shell'
import { EventUtil } from '@/app/events'
import { isOffline } from '@/app/online'
import { post } from '@/app/request'
import { Expansion } from '@/config/expansion'
import { storage } from '@/native/stores'
import { keepGrant, type KeptGrant, keptGrant, type OssCredentials, type OssGrant } from './grant'

const GOOD_FOR = 1_200_000

const hasCredentials = (grant: OssGrant | null | undefined): grant is OssCredentials => Boolean(grant?.AccessKeyId)

/** Fresh credentials, not kept yet; for the stored login unless another token is given. */
export async function requestGrant(Token?: string): Promise<KeptGrant & { response: OssCredentials }> {
  const fields = { PostContent: 'public', ...(Token && { Token }) }
  const { PostContent } = await post<OssCredentials>('getAliOSSAuth', fields)
  return { response: PostContent, lastAuthPeriod: Date.now() }
}

export async function getAliOSSAuthorization(): Promise<OssCredentials> {
  const { response, lastAuthPeriod } = keptGrant() ?? {}
  if (hasCredentials(response) && lastAuthPeriod && Date.now() - lastAuthPeriod < GOOD_FOR) return response
  const grant = await requestGrant()
  keepGrant(grant)
  return grant.response
}

/** The next upload asks for new credentials; addresses are still made with the old answer. */
export function discardCredentials() {
  const response = keptGrant()?.response
  if (response) keepGrant({ response, lastAuthPeriod: null })
}

/** Credentials name the address, too. Without them one that was kept may be out of date: each start asks anew. */
let isKnown = false

/** Web views that start together ask once. */
async function findStorage() {
  await shell.exclusive('objectStorage', async () => {
    if (isKnown || hasCredentials(keptGrant()?.response)) return
    const { PostContent } = await post<OssGrant>('getOSSConfig', { PostContent: 'public' })
    keepGrant({ response: PostContent, lastAuthPeriod: null })
    isKnown = true
    if (storage('UserToken')) await getAliOSSAuthorization()
  })
}

/** Without the storage's address no picture can be shown, so a phone that lacks it asks as soon as it has a network. */
export function connectObjectStorage() {
  if (!Expansion.AliOSS.open) return
  EventUtil.on(EventUtil.ENUMS.NET_CHANGE, () => {
    if (isKnown || hasCredentials(keptGrant()?.response) || isOffline()) return
    // Whoever needs the storage next asks again, and says when that fails.
    findStorage().catch(() => undefined)
  })
}

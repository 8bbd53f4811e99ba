import { shell } from '@shell'
import { type AnyTerm, REGION_TERMS, regionTerm } from '@/components/dashboard'
import { NativeUtil } from '@/native'
import { useQuery } from '@/router/query'
import { PARTY, userParty } from '@/services/projectLocations'

export const TERMS: readonly AnyTerm[] = REGION_TERMS.map(({ name }) => name)

/** The organisation for which a page was opened; without one it has nothing to show. */
export function useOrganisation() {
  const { orgId } = useQuery({ orgId: 'text' })
  if (!orgId) shell.toast('参数错误')
  return { orgId, isIdle: !orgId }
}

/** The same for a region, after which the page is called. Firms see their own figures there. */
export function useRegion(subject: string) {
  const { orgName, currentTermCode } = useQuery({ orgName: 'text', currentTermCode: 'text' })
  const opening = useOrganisation()
  if (!opening.isIdle) NativeUtil.setNativeTitleText(`${orgName}-${subject}`)
  return { ...opening, start: regionTerm(currentTermCode), isOfFirm: userParty() === PARTY.contractor }
}

/** The next page begins with the period of this one. */
export const openRegion = (route: string, { OrgID, OrgName }: { OrgID: string; OrgName: string }, term: AnyTerm) =>
  NativeUtil.openPage(route, {
    orgId: OrgID,
    orgName: OrgName,
    currentTermCode: REGION_TERMS.find(({ name }) => name === term)?.code,
  })

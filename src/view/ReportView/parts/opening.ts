import { shell } from '@shell'
import { type AnyTerm, REGION_TERMS, regionTerm } from '@/components/dashboard'
import { NativeUtil } from '@/native'
import { useQuery } from '@/router/query'
import { USER_PARTY, userParty } from '@/services/projectLocations'

export const TERMS: readonly AnyTerm[] = REGION_TERMS.map(({ name }) => name)

/**
 * Reads the id of the organisation for which the page was opened. If it is missing, the user gets an error message and
 * `isIdle` is true.
 */
export function useOrganisation() {
  const { orgId } = useQuery({ orgId: 'text' })
  if (!orgId) shell.toast('参数错误')
  return { orgId, isIdle: !orgId }
}

/**
 * Reads the region and the period for which the page was opened, and sets its title. If `isOfFirm` is true, the page
 * must show only the figures of the user's company.
 */
export function useRegion(subject: string) {
  const { orgName, currentTermCode } = useQuery({ orgName: 'text', currentTermCode: 'text' })
  const opening = useOrganisation()
  if (!opening.isIdle) NativeUtil.setNativeTitleText(`${orgName}-${subject}`)
  return { ...opening, start: regionTerm(currentTermCode), isOfFirm: userParty() === USER_PARTY.contractor }
}

/** Opens a page about a region. It starts with the period chosen on this page. */
export const openRegion = (route: string, { OrgID, OrgName }: { OrgID: string; OrgName: string }, term: AnyTerm) =>
  NativeUtil.openPage(route, {
    orgId: OrgID,
    orgName: OrgName,
    currentTermCode: REGION_TERMS.find(({ name }) => name === term)?.code,
  })

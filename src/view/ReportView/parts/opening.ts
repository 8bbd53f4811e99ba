import { shell } from '@shell'
import { type PeriodNameOrAll, REGION_PERIODS, periodNameOfCode } from '@/components/dashboard'
import { NativeUtil } from '@/native'
import { useQuery } from '@/router/query'
import { USER_PARTY, partyOfSignedInUser } from '@/services/projectLocations'

export const REGION_PERIOD_NAMES: readonly PeriodNameOrAll[] = REGION_PERIODS.map(({ name }) => name)

/**
 * Reads the id of the organisation for which the page was opened. If it is missing, the user gets an error message and
 * `isIdle` is true.
 */
export function useReportOrganisationQuery() {
  const { orgId } = useQuery({ orgId: 'text' })
  if (!orgId) shell.toast('参数错误')
  return { orgId, isIdle: !orgId }
}

/**
 * Reads the region and the period for which the page was opened, and sets its title. If `isOfFirm` is true, the page
 * must show only the figures of the user's company.
 */
export function useRegionReportQuery(subject: string) {
  const { orgName, currentTermCode } = useQuery({ orgName: 'text', currentTermCode: 'text' })
  const opening = useReportOrganisationQuery()
  if (!opening.isIdle) NativeUtil.setNativeTitleText(`${orgName}-${subject}`)
  return {
    ...opening,
    start: periodNameOfCode(currentTermCode),
    isOfFirm: partyOfSignedInUser() === USER_PARTY.contractor,
  }
}

/** Opens a page about a region. It starts with the period chosen on this page. */
export const openRegionReport = (
  route: string,
  { OrgID, OrgName }: { OrgID: string; OrgName: string },
  term: PeriodNameOrAll,
) =>
  NativeUtil.openPage(route, {
    orgId: OrgID,
    orgName: OrgName,
    currentTermCode: REGION_PERIODS.find(({ name }) => name === term)?.code,
  })

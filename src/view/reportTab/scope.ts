import type { UserRecord } from '@/app/permissions'
import { worksForOwner } from '@/config/organisations'
import type { Project } from '@/services/projects'

/** The group or region whose figures the report tab shows. */
export interface ReportScope {
  id: string
  name: string
  isGroup: boolean
}

/**
 * Returns whose figures the user sees first: the group, his region, or the region of his current project. Null if there
 * is none of these, and for users who don't work for the owner.
 */
export function defaultReportScope(user: Pick<UserRecord, 'OrgModel'>, project: Project | null): ReportScope | null {
  const { id, name, TopOrgID, parentid } = user.OrgModel
  if (!worksForOwner(user)) return null
  if (id === TopOrgID) return { id, name, isGroup: true }
  if (parentid === TopOrgID) return { id, name, isGroup: false }
  return project?.RegionOrgID ? { id: project.RegionOrgID, name: project.AreaOrgName, isGroup: false } : null
}

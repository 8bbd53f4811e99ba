import type { UserRecord } from '@/app/permissions'
import { isOwner } from '@/config/organisations'
import type { Project } from '@/services/projects'

/** Whose figures the report tab shows. */
export interface Scope {
  id: string
  name: string
  isGroup: boolean
}

/** People of the group see all of it, those of a region that one, all others the region of their current project. */
export function startingScope(user: Pick<UserRecord, 'OrgModel'>, project: Project | null): Scope | null {
  const { id, name, TopOrgID, parentid } = user.OrgModel
  if (!isOwner(user)) return null
  if (id === TopOrgID) return { id, name, isGroup: true }
  if (parentid === TopOrgID) return { id, name, isGroup: false }
  return project?.RegionOrgID ? { id: project.RegionOrgID, name: project.AreaOrgName, isGroup: false } : null
}

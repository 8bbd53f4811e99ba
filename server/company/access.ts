import type { Store } from '../store/store'
import { contractors, type Organisation, OrgType, type Project, projects } from './records'

/** The projects in which an organisation has a part: the owner's by level, the firms' by where they work. */
export function projectsOf(store: Store, organisation: Organisation): Readonly<Project>[] {
  const all = store.table(projects).where({ TopOrgID: organisation.TopOrgID })
  if (organisation.OrgType === OrgType.owner) {
    const { id } = organisation
    return all.filter(project => [project.TopOrgID, project.RegionOrgID, project.OrgID].includes(id))
  }
  const places = new Set(store.table(contractors).where({ OrgID: organisation.id }).map(row => row.ProID))
  return all.filter(project => places.has(project.ProID))
}

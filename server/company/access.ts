import { throwRefusal } from '../envelope'
import type { Store } from '../store/store'
import type { TableDefinition, Viewer } from '../store/table'
import { contractors, memberships, type Organisation, OrgType, type Project, projects } from './records'

/**
 * The projects of an organisation: those below a group, region or project office of the owner, or those on which a firm
 * works.
 */
export function projectsOfOrganisation({ whole: store }: Store, organisation: Organisation): Readonly<Project>[] {
  const all = store.table(projects).where({ TopOrgID: organisation.TopOrgID })
  if (organisation.OrgType === OrgType.owner) {
    const { id } = organisation
    return all.filter((project) => [project.TopOrgID, project.RegionOrgID, project.OrgID].includes(id))
  }
  const places = new Set(
    store
      .table(contractors)
      .where({ OrgID: organisation.id })
      .map((row) => row.ProID),
  )
  return all.filter((project) => places.has(project.ProID))
}

/** Returns the project, or refuses the request if the user's organisation has no part in it. */
export const requireProject = (
  { store, asker }: { store: Store; asker: { organisation: Organisation } },
  ProID: string,
): Readonly<Project> =>
  projectsOfOrganisation(store, asker.organisation).find((project) => project.ProID === ProID) ??
  throwRefusal('您不在此项目中')

/**
 * A view of the store without the rows that this user may not see. Tables with the reach "server" stay whole. Actions
 * for signed-in users work on this view.
 */
export function limitStoreToUser(store: Store, accountID: string, organisation: Organisation): Store {
  let places: Set<unknown> | null = null
  const isContractor = organisation.OrgType === OrgType.mainContractor || organisation.OrgType === OrgType.subcontractor
  const viewer: Viewer = {
    accountID,
    organisationID: organisation.id,
    isContractor,
    worksOn(project) {
      places ??= new Set(projectsOfOrganisation(store, organisation).map(({ ProID }) => ProID))
      return places.has(project)
    },
    knows: (AccountID) =>
      store.whole.table(memberships).where({ AccountID: AccountID as string, TopOrgID: organisation.TopOrgID }).length >
      0,
    sees: (table, key) => seen.table(table as TableDefinition<Record<string, unknown>>).get(String(key)) !== undefined,
  }
  const seen = store.seenBy(viewer)
  return seen
}

import { action, throwRefusal } from '../../action'
import { projectsOfOrganisation } from '../../company/access'

/** Returns the projects of the user's organisation. The synchronisation calls the second name. */
export const GetAuthorityProjectList = action(({ store, asker }) => projectsOfOrganisation(store, asker.organisation))
export const GetSynchronizeAuthorityProjectList = GetAuthorityProjectList

/**
 * The larger projects to which the user's projects belong. A project that is no part of a larger one is listed itself.
 */
export const GetParentProjectList = action(({ store, asker }) => {
  const parents = projectsOfOrganisation(store, asker.organisation).map(
    ({ ParentProID: ProID, ParentProName: ProName }) => [ProID, { ProID, ProName }] as const,
  )
  return [...new Map(parents).values()]
})

export const LoadProject = action<string>(({ content, store, asker }) => {
  const ProjectModel = projectsOfOrganisation(store, asker.organisation).find(({ ProID }) => ProID === content)
  return ProjectModel ? { ProjectModel } : throwRefusal('您不在此项目中')
})

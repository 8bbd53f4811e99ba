import { action, refuse } from '../../action'
import { projectsOfOrganisation } from '../../company/access'

/** The projects that the asker may choose; the synchronisation asks for the same ones under another name. */
export const GetAuthorityProjectList = action(({ store, asker }) => projectsOfOrganisation(store, asker.organisation))
export const GetSynchronizeAuthorityProjectList = GetAuthorityProjectList

/** The larger projects of which those are parts; a project that stands alone is its own. */
export const GetParentProjectList = action(({ store, asker }) => {
  const parents = projectsOfOrganisation(store, asker.organisation).map(
    ({ ParentProID: ProID, ParentProName: ProName }) => [ProID, { ProID, ProName }] as const,
  )
  return [...new Map(parents).values()]
})

export const LoadProject = action<string>(({ content, store, asker }) => {
  const ProjectModel = projectsOfOrganisation(store, asker.organisation).find(({ ProID }) => ProID === content)
  return ProjectModel ? { ProjectModel } : refuse('您不在此项目中')
})

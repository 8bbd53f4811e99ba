import { action, refuse } from '../../action'
import { projectsOf } from '../../company/access'

/** The projects that the asker may choose; the synchronisation asks for the same ones under another name. */
export const GetAuthorityProjectList = action(({ store, asker }) => projectsOf(store, asker.organisation))
export const GetSynchronizeAuthorityProjectList = GetAuthorityProjectList

/** The larger projects of which those are parts; a project that stands alone is its own. */
export const GetParentProjectList = action(({ store, asker }) => {
  const parents = projectsOf(store, asker.organisation).map(
    ({ ParentProID: ProID, ParentProName: ProName }) => [ProID, { ProID, ProName }] as const,
  )
  return [...new Map(parents).values()]
})

export const LoadProject = action<string>(({ content, store, asker }) => {
  const ProjectModel = projectsOf(store, asker.organisation).find(({ ProID }) => ProID === content)
  return ProjectModel ? { ProjectModel } : refuse('您不在此项目中')
})

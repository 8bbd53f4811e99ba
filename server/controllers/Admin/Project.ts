import { action, refuse } from '../../action'
import { projectsOf } from '../../company/access'

/** The projects that the asker may choose; the synchronisation asks for the same ones under another name. */
export const GetAuthorityProjectList = action(({ store, asker }) => projectsOf(store, asker.organisation))
export const GetSynchronizeAuthorityProjectList = GetAuthorityProjectList
export const GetParentProjectList = GetAuthorityProjectList

export const LoadProject = action<string>(({ content, store, asker }) => {
  const ProjectModel = projectsOf(store, asker.organisation).find(({ ProID }) => ProID === content)
  return ProjectModel ? { ProjectModel } : refuse('您不在此项目中')
})

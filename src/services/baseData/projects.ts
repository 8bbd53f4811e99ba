import type { EndpointKey } from '@/config/requestUrl'
import type { Report, SyncProject } from '@/sync/area'
import { askForList } from '@/sync/ask'
import { allRows, replaceTable } from '@/sync/store'

const PROJECTS = 't_projects'

const projectList = (action: EndpointKey, table: string) => async (report?: Report): Promise<SyncProject[]> => {
  const projects = await allRows<SyncProject>(await askForList(action, null, report))
  await replaceTable(table, 'ProID', projects)
  return projects
}

/** The projects that the user may choose. */
export const GetAuthorityProjectList = projectList('GetAuthorityProjectList', PROJECTS)
/** The same for the quick synchronisation. */
export const ProjectGetSynchronizeAuthorityProjectList =
  projectList('ProjectGetSynchronizeAuthorityProjectList', PROJECTS)
/** The projects whose data belongs on the phone. */
export const SynchronizeProjectList = projectList('SynchronizeProjectList', 't_projects_Synchronize')

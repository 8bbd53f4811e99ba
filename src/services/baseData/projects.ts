import type { EndpointKey } from '@/config/requestUrl'
import { DBUtils } from '@/db'
import type { SyncProject } from '@/sync/area'
import { requestListWithPercent } from '@/sync/ask'
import { replaceTableRows } from '@/sync/store'
import type { DownloadOperation } from './dictionaries'

const PROJECTS = 't_projects'

const ask =
  (action: EndpointKey): DownloadOperation<unknown, SyncProject> =>
  async (_argument, progress) =>
    (await requestListWithPercent<SyncProject>(action, {}, progress)).eachSlice((rows) => Promise.resolve(rows))

const choosable =
  (action: EndpointKey): DownloadOperation<unknown, SyncProject> =>
  async (argument, progress) => {
    const projects = await ask(action)(argument, progress)
    await replaceTableRows(PROJECTS, projects)
    return projects
  }

/** Downloads the projects that the user can choose. */
export const GetAuthorityProjectList = choosable('GetAuthorityProjectList')
/** Downloads the projects that the user can choose, for the quick synchronisation. */
export const ProjectGetSynchronizeAuthorityProjectList = choosable('ProjectGetSynchronizeAuthorityProjectList')

/** Downloads the projects whose data the phone keeps. The user can choose them, too. */
export const SynchronizeProjectList: DownloadOperation<unknown, SyncProject> = async (argument, progress) => {
  const projects = await ask('SynchronizeProjectList')(argument, progress)
  if (!projects.length) return projects
  const stored = await DBUtils.tableHandle(projects, PROJECTS, 'ProID')
  await replaceTableRows('t_projects_Synchronize', stored)
  return projects
}

import { action, listOf } from '@/app/request/actions'
import { DBUtils } from '@/db'
import { NativeUtil } from '@/native'
import { whileWanted } from '@/native/waiting'
import { NO_ID } from '@/utils/noId'

export interface Project {
  ProID: string
  ProName: string
  /** The name under which the homes are sold. */
  SaleName?: string | null
  OrgID: string
  AreaOrgID: string
  AreaOrgName: string
  /** The region that reports on it. */
  RegionOrgID?: string
  /** The group. */
  TopOrgID?: string
}

export interface ProjectArea {
  AreaOrgID: string
  AreaOrgName: string
  projects: Project[]
}

const CURRENT = 'NowProject'

/** The project in which the user works; null when there is none. */
export function currentProject(): Project | null {
  const text = NativeUtil.storage<string>(CURRENT)
  const project = text ? (JSON.parse(text) as Project | null) : null
  return project?.ProID ? project : null
}

/** It is kept as the text of a text, and whoever reads it expects that. */
export const keepCurrentProject = (project: Project | null) => NativeUtil.storage(CURRENT, JSON.stringify(project))

/** Those whose name contains the text; without one all of them, the nameless too. */
export const projectsNamed = <Row extends Pick<Project, 'ProName'>>(text: string, projects: readonly Row[] = []) =>
  projects.filter(({ ProName }) => !text || ProName?.includes(text))

/** The user's projects, as the last synchronisation brought them. */
export const storedProjects = () => DBUtils.sql.select<Project>('t_projects')

/** One of them as the server has it. */
export const LoadProject = action<string, { ProjectModel: Project | null }>('LoadProject')

/** The one of a record, which may be another than the current one. Null where the user hasn't waited for it. */
export const projectOfRecord = (ProID: string | null) =>
  whileWanted(async (): Promise<Partial<Project>> => {
    const current = currentProject()
    if (!ProID || ProID === current?.ProID) return current ?? {}
    const stored = (await storedProjects().catch(() => [])).find((project) => project.ProID === ProID)
    return stored ?? (await LoadProject(ProID)).ProjectModel ?? {}
  })

/** The user's projects that have cloud cameras. */
export const YSVideoMonitorGetAuthorityVideoProjectList = listOf<void, Project>(
  'YSVideoMonitorGetAuthorityVideoProjectList',
)

/** Areas in the order in which they first occur, each with all of its projects; those that belong to none stand together. */
export function groupByArea(projects: readonly Project[]): ProjectArea[] {
  const areas = new Map<string, ProjectArea>()
  for (const project of projects) {
    const AreaOrgID = project.AreaOrgID || NO_ID
    const AreaOrgName = project.AreaOrgName || '未分区域'
    const area = areas.get(AreaOrgID)
    if (area) area.projects.push(project)
    else areas.set(AreaOrgID, { AreaOrgID, AreaOrgName, projects: [project] })
  }
  return [...areas.values()]
}

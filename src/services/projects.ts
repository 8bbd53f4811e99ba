import { serverAction, listAction } from '@/app/request/actions'
import { DBUtils } from '@/db'
import { NativeUtil } from '@/native'
import { runUntilDismissed } from '@/native/waiting'
import { NO_ID } from '@/utils/noId'

export interface Project {
  ProID: string
  ProName: string
  /** The name under which the homes are sold. */
  SaleName?: string | null
  OrgID: string
  AreaOrgID: string
  AreaOrgName: string
  RegionOrgID?: string
  /** Id of the group to which the project belongs. */
  TopOrgID?: string
}

export interface ProjectArea {
  AreaOrgID: string
  AreaOrgName: string
  projects: Project[]
}

const CURRENT = 'NowProject'

/** The project that the user works in; null if there is none. */
export function currentProject(): Project | null {
  const text = NativeUtil.storage<string>(CURRENT)
  const project = text ? (JSON.parse(text) as Project | null) : null
  return project?.ProID ? project : null
}

/**
 * Reads the choices that a form has stored for its next record. Returns null if they were made in another project,
 * where other people and firms work.
 */
export function readRememberedChoices<T extends object>(key: string, ProID: string | undefined): T | null {
  const choices = NativeUtil.storage<T & { ProID?: string }>(key)
  return ProID && choices?.ProID === ProID ? choices : null
}

/** Stores the current project as JSON text. The storage encodes that text again, as its readers expect. */
export const storeCurrentProject = (project: Project | null) => NativeUtil.storage(CURRENT, JSON.stringify(project))

/** Returns the projects whose names contain the text. An empty text finds all projects, also those without a name. */
export const filterProjectsByName = <Row extends Pick<Project, 'ProName'>>(
  text: string,
  projects: readonly Row[] = [],
) => projects.filter(({ ProName }) => !text || ProName?.includes(text))

/** Reads the user's projects from the phone, as of the last synchronisation. */
export const storedProjects = () => DBUtils.sql.select<Project>('t_projects')

/** Loads a project from the server by its id. */
export const LoadProject = serverAction<string, { ProjectModel: Project | null }>('LoadProject')

/**
 * Finds the project of a record on the phone or, if it is missing there, on the server. Without an id, returns the
 * current project. Returns null if the user stops waiting.
 */
export const findProjectOfRecord = (ProID: string | null) =>
  runUntilDismissed(async (): Promise<Partial<Project>> => {
    const current = currentProject()
    if (!ProID || ProID === current?.ProID) return current ?? {}
    const stored = (await storedProjects().catch(() => [])).find((project) => project.ProID === ProID)
    return stored ?? (await LoadProject(ProID)).ProjectModel ?? {}
  })

/** Loads the user's projects that have cloud cameras. */
export const YSVideoMonitorGetAuthorityVideoProjectList = listAction<void, Project>(
  'YSVideoMonitorGetAuthorityVideoProjectList',
)

/** Groups projects by area, in the order of the list. Projects without an area form one group. */
export function groupProjectsByArea(projects: readonly Project[]): ProjectArea[] {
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

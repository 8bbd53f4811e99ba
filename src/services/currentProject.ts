import { EventUtil } from '@/app/events'
import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import type { SyncProject } from '@/sync/area'
import { currentProject, storeCurrentProject, type Project } from './projects'

const tellWorkbench = (project: SyncProject | null) =>
  NativeUtil.triggerIn('index', 'select_project', { item: project && { ...project } })

/** Makes the first project the current one if the user has none yet. */
export function selectFirstProjectIfNone([first]: readonly SyncProject[]) {
  if (!first || currentProject()) return
  storeCurrentProject(first as Project)
  tellWorkbench(first)
  NativeUtil.triggerIn('needHandle', EventUtil.ENUMS.REFRESH_LIST)
}

/**
 * Returns the current project if the user still has access to it, otherwise the first of his projects, or null. Passes
 * a new project to the workbench, which stores it. A dialog tells the user about the change: his next records belong to
 * another project.
 */
export function ensureCurrentProject(projects: readonly SyncProject[]): SyncProject | null {
  const current = currentProject()
  const known = projects.find(({ ProID }) => ProID === current?.ProID)
  if (known) return known
  const next = projects[0] ?? null
  if (current) {
    const consequence = next ? `当前项目改为“${next.ProName}”。` : '请联系管理员加入其他项目。'
    void NativeUI.showDialog('当前项目已变更', `您已不在项目“${current.ProName}”中，${consequence}`, ['知道了'])
  }
  tellWorkbench(next)
  return next
}

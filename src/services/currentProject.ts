import { EventUtil } from '@/app/events'
import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import type { SyncProject } from '@/sync/area'
import { currentProject, keepCurrentProject, type Project } from './projects'

const tellWorkbench = (project: SyncProject | null) =>
  NativeUtil.triggerIn('index', 'select_project', { item: project && { ...project } })

/** Whoever has no project yet begins with the first one. */
export function chooseFirstProject([first]: readonly SyncProject[]) {
  if (!first || currentProject()) return
  keepCurrentProject(first as Project)
  tellWorkbench(first)
  NativeUtil.triggerIn('needHandle', EventUtil.ENUMS.REFRESH_LIST)
}

/**
 * The project in which the user goes on working: the first one when theirs is gone. Then they are told, since whatever
 * they record next belongs to another project; the workbench notes the choice.
 */
export function confirmProject(projects: readonly SyncProject[]): SyncProject | null {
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

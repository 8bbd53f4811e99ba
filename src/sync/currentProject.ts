import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import { currentProject, keepCurrentProject, type Project } from '@/services/projects'
import type { SyncProject } from './area'

/**
 * The project in which the user goes on working: the first one when theirs is none of `choosable` any more. Then they
 * are told, since whatever they record next belongs to another project.
 */
export function confirmProject(
  projects: readonly SyncProject[], choosable: readonly SyncProject[] = projects,
): SyncProject | null {
  const current = currentProject()
  const known = choosable.find(({ ProID }) => ProID === current?.ProID)
  if (known) {
    // It may have another name or organisation by now.
    keepCurrentProject({ ...current!, ...known })
    return known
  }
  const next = projects[0] ?? null
  if (current) {
    const consequence = next ? `当前项目改为“${next.ProName}”。` : '请联系管理员加入其他项目。'
    void NativeUI.showDialog('当前项目已变更', `您已不在项目“${current.ProName}”中，${consequence}`, ['知道了'])
  }
  keepCurrentProject(next as Project | null)
  NativeUtil.triggerIn('index', 'select_project', { item: next && { ...next } })
  return next
}

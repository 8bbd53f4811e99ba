import { shallowRef, watch } from 'vue'
import { useEvent } from '@/app/events'
import { turnBack } from '@/components/turnBack'
import { NativeUtil } from '@/native'
import { currentProject, type Project } from '@/services/projects'

const ARROW = '\uE61F'
const CHOSEN = 'selectOnlineProject'

type TitleProject = Pick<Project, 'ProID' | 'ProName'>

/**
 * The title names the project that the page shows, and a tap on it chooses another one: for this page alone, the user
 * goes on working in his own. `path` is the page's route; with `call` the chooser answers by this event. Without any
 * project the page closes.
 */
export function useTitleProject(path: string, first: TitleProject | null = currentProject(), call?: string) {
  const project = shallowRef(first)
  if (call)
    useEvent<{ item: Project }>(call, (_event, { item }) => {
      project.value = item
    })
  else
    useEvent('select_project', () => {
      project.value = NativeUtil.session<Project>(CHOSEN) ?? project.value
    })
  NativeUtil.setNativeTitleText()?.on('click', () => {
    NativeUtil.openPage(
      'console/selectProject',
      call ? { onlySelect: true, parent: path, call } : { isOnlySelectProject: true, path },
    )
  })
  watch(
    project,
    (chosen) => {
      NativeUtil.setNativeTitleText(`${chosen?.ProName ?? ''} ${ARROW}`)
    },
    { immediate: true },
  )
  if (!first) turnBack('请先选择项目')
  return project
}

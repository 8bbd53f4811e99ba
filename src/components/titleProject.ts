import { shallowRef, watch } from 'vue'
import { useEvent } from '@/app/events'
import { closePageWithReason } from '@/components/turnBack'
import { NativeUtil } from '@/native'
import { currentProject, type Project } from '@/services/projects'

const ARROW = '\uE61F'
const CHOSEN = 'selectOnlineProject'

type TitleProject = Pick<Project, 'ProID' | 'ProName'>

/**
 * Shows the project's name in the title bar. A tap on it lets the user choose another project for this page only.
 * `path` is the page's route; `call` is the event by which the chooser sends the chosen project. Closes the page if
 * there is no project.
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
  if (!first) closePageWithReason('请先选择项目')
  return project
}

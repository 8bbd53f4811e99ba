import { shell } from '@shell'
import { NativeUtil } from '@/native'
import { storedBuildings } from '@/services/buildings/stored'
import type { Project } from '@/services/projects'
import { cameraQuickAddEntry, type MenuEntry, type QuickAddEntry } from './menu'

/** Menu pages that open without a current project. */
const FREE_OF_PROJECTS = ['designInspectionBatch']
/** Pages that begin with choosing a place in a building: they need the project's buildings on the phone. */
const PLACE_PICKERS = ['selectTree', 'selectQuantityParts']

/** The workbench gets the chosen project with the event "select_project". */
export const openProjectChooser = () =>
  NativeUtil.openPage('console/selectProject', { call: 'select_project', parent: 'index' })

export function openMenuView({ link, query }: MenuEntry, project: Project | null, chooseProject: () => void) {
  if (!project && !FREE_OF_PROJECTS.includes(link)) {
    shell.toast('请先选择项目')
    return chooseProject()
  }
  if (link === 'peopleSelect') {
    NativeUtil.session('peopleNews', JSON.stringify({ type: null, checkerValue: [], title: '项目人员' }))
  }
  NativeUtil.openPage(link, query)
}

async function takePhoto() {
  // Does nothing if the user cancels, or the camera fails: the camera shows its errors itself.
  const photo = await NativeUtil.addPhoto().catch(() => null)
  if (photo) NativeUtil.openPage('photos')
}

const hasBuildings = async (ProjectID = '') => (await storedBuildings(ProjectID).catch(() => [])).length > 0

export async function openQuickAddEntry({ quicLink }: QuickAddEntry, project: Project | null) {
  if (quicLink === cameraQuickAddEntry.quicLink) return takePhoto()
  if (PLACE_PICKERS.includes(quicLink) && !(await hasBuildings(project?.ProID))) {
    return shell.toast('未查询到楼栋信息，请先尝试数据同步获取楼栋信息')
  }
  NativeUtil.openPage(quicLink)
}

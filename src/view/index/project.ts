import { ref, shallowRef } from 'vue'
import { signedInUser } from '@/app/permissions'
import { currentProject, storeCurrentProject, storedProjects } from '@/services/projects'
import { type MenuGroup, createMenuForUser } from './menu'

/** The user's current project, and the menu entries that he has a right to. */
export function useCurrentProject() {
  const nowProject = shallowRef(currentProject())
  const navList = ref<MenuGroup[]>([])

  const filterMenu = () => {
    navList.value = createMenuForUser(signedInUser())
  }

  function getNowProject() {
    nowProject.value = currentProject()
    if (!nowProject.value) navList.value = []
    else if (!navList.value.length) filterMenu()
  }

  /** Updates the current project: its name or organisation may have changed since the user chose it. */
  async function renewProject() {
    const projects = await storedProjects().catch(() => [])
    const project = projects.find(({ ProID }) => ProID === currentProject()?.ProID)
    if (project) storeCurrentProject({ ...currentProject(), ...project })
    getNowProject()
  }

  getNowProject()
  return { nowProject, navList, filterMenu, getNowProject, renewProject }
}

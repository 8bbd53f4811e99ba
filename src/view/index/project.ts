import { ref, shallowRef } from 'vue'
import { signedInUser } from '@/app/permissions'
import { currentProject, keepCurrentProject, storedProjects } from '@/services/projects'
import { type MenuGroup, menuFor } from './menu'

/** The project in which the user works, and the menu that his rights allow there. */
export function useProject() {
  const nowProject = shallowRef(currentProject())
  const navList = ref<MenuGroup[]>([])

  const filterMenu = () => {
    navList.value = menuFor(signedInUser())
  }

  function getNowProject() {
    nowProject.value = currentProject()
    if (!nowProject.value) navList.value = []
    else if (!navList.value.length) filterMenu()
  }

  /** Since it was chosen it may have got another name, or have gone over to another organisation. */
  async function renewProject() {
    const projects = await storedProjects().catch(() => [])
    const project = projects.find(({ ProID }) => ProID === currentProject()?.ProID)
    if (project) keepCurrentProject({ ...currentProject(), ...project })
    getNowProject()
  }

  getNowProject()
  return { nowProject, navList, filterMenu, getNowProject, renewProject }
}

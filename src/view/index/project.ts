import { ref, shallowRef } from 'vue'
import { signedInUser } from '@/app/permissions'
import { currentProject } from '@/services/projects'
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

  getNowProject()
  return { nowProject, navList, filterMenu, getNowProject }
}

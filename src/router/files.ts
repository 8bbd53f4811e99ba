import type { Component } from 'vue'
import { pagesByFolder, type PageDefinition } from './pages'

/** Functions that load the pages, by their files. Folders named "parts" hold components, not pages. */
export const pageLoaders = import.meta.glob<Component>(
  ['../view/**/*.vue', '!../view/**/parts/**', '!../view/footerNav.vue'],
  { import: 'default' },
)

const fileOf = (folder: string, [route, , page = route.split('/').at(-1)!]: PageDefinition) =>
  ['../view', folder, `${page}.vue`].filter(Boolean).join('/')

interface NamedPage {
  row: PageDefinition
  file: string
}

export function findPageByRoute(route: string): NamedPage | undefined {
  // Ignores letter case, as the router does.
  const name = route.toLowerCase()
  for (const [folder, rows] of Object.entries(pagesByFolder)) {
    const row = rows.find(([each]) => each.toLowerCase() === name)
    if (row) return { row, file: fileOf(folder, row) }
  }
  return undefined
}

/** Whether this version has the page. Addresses from the server may name a missing one. */
export const hasPage = (route: string) => (findPageByRoute(route)?.file ?? '') in pageLoaders

export const pageTitleOf = (route: string) => findPageByRoute(route)?.row[1]?.trim() ?? ''

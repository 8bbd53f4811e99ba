import type { Component } from 'vue'
import { pages, type PageRow } from './pages'

/** Parts of a page lie in a folder "parts" and are no pages themselves. */
export const files = import.meta.glob<Component>(
  ['../view/**/*.vue', '!../view/**/parts/**', '!../view/footerNav.vue'],
  { import: 'default' },
)

const fileOf = (folder: string, [route, , page = route.split('/').at(-1)!]: PageRow) =>
  ['../view', folder, `${page}.vue`].filter(Boolean).join('/')

interface NamedPage {
  row: PageRow
  file: string
}

export function pageOf(route: string): NamedPage | undefined {
  // Neither does the router regard case.
  const name = route.toLowerCase()
  for (const [folder, rows] of Object.entries(pages)) {
    const row = rows.find(([each]) => each.toLowerCase() === name)
    if (row) return { row, file: fileOf(folder, row) }
  }
  return undefined
}

/** Addresses that come from the server may name a page that this version lacks. */
export const hasPage = (route: string) => (pageOf(route)?.file ?? '') in files

export const titleOf = (route: string) => pageOf(route)?.row[1]?.trim() ?? ''

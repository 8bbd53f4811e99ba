import type { Component } from 'vue'
import { pages, type PageRow } from './pages'

/** Parts of a page lie in a folder "parts" and are no pages themselves. */
export const files = import.meta.glob<Component>(
  ['../view/**/*.vue', '!../view/**/parts/**', '!../view/footerNav.vue'],
  { import: 'default' },
)

export const fileOf = (folder: string, [route, , page = route.split('/').at(-1)!]: PageRow) =>
  ['../view', folder, `${page}.vue`].filter(Boolean).join('/')

const named = (route: string) =>
  Object.entries(pages)
    .flatMap(([folder, rows]) => rows.map((row) => ({ row, file: fileOf(folder, row) })))
    // The router doesn't regard case either.
    .find(({ row }) => row[0].toLowerCase() === route.toLowerCase())

const fileOfRoute = (route: string) => named(route)?.file ?? ''

/** Addresses that come from the server may name a page that this version lacks. */
export const hasPage = (route: string) => fileOfRoute(route) in files

export const titleOf = (route: string) => named(route)?.row[1]?.trim() ?? ''

import { addNamedBuilding } from '../company/construction'
import { projects, sections } from '../company/records'
import type { Store } from '../store/store'

function sectionOf(store: Store, ProName = '滨江澜庭') {
  const [project] = store.table(projects).where({ ProName })
  const section = project && store.table(sections).where({ ProID: project.ProID }).at(-1)
  if (!section) throw new Error('The sample company lacks the project whose buildings are added')
  return section
}

/** Adds a shop building with a dash in its name and no drawing of its top floor, and a building with a single unit. */
export function fill(store: Store): void {
  addNamedBuilding(store, sectionOf(store), 9, { name: 'S-1#商铺', floors: 3, units: 0, rooms: 2, isRoofUndrawn: true })
  addNamedBuilding(store, sectionOf(store, '湖畔中心'), 9, { floors: 4, units: 1, rooms: 2 })
}

/** Adds eleven buildings of 60 floors with 20 rooms each. */
export function fillMany(store: Store): void {
  for (let number = 10; number <= 20; number++)
    addNamedBuilding(store, sectionOf(store), number, { floors: 60, units: 0, rooms: 20 })
}

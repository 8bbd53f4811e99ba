import { addNamedBuilding } from '../company/construction'
import { projects, sections } from '../company/records'
import type { Store } from '../store/store'
import { addPassedAcceptances } from './parts/passedAcceptances'

/**
 * Adds two buildings under construction. In one, the rooms of each unit are numbered from 01; the other has one unit.
 */
export function fill(store: Store): void {
  const [project] = store.table(projects).where({ ProName: '滨江澜庭' })
  const section = project && store.table(sections).where({ ProID: project.ProID }).at(-1)
  if (!section) throw new Error('The sample company lacks the project whose buildings are added')
  addNamedBuilding(store, section, 7, { floors: 12, units: 2, rooms: 3, countsByUnit: true, forSale: 7 })
  addNamedBuilding(store, section, 8, { floors: 11, units: 1, rooms: 4, forSale: 6, hasRoofFloor: true })
  addPassedAcceptances(store, ['7#楼', '8#楼'])
}

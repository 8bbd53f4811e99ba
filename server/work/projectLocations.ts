import type { ProjectLocation } from '../../src/services/projectLocations'
import { projectsOf } from '../company/access'
import type { Organisation } from '../company/records'
import type { Store } from '../store/store'
import { defineTable } from '../store/table'

export interface StoredLocation extends ProjectLocation {
  ProjectLocationID: string
  CityName: string
}

export const projectLocations = defineTable<StoredLocation>('projectLocation', 'ProjectLocationID', {
  project: 'ProID',
})

/** The areas of the projects in which the organisation has a part. */
export function locationsFor(store: Store, organisation: Organisation) {
  const mine = new Set(projectsOf(store, organisation).map(({ ProID }) => ProID))
  return store
    .table(projectLocations)
    .all()
    .filter(({ ProID }) => mine.has(ProID))
}

/*
 * Keeps project locations in a table and finds those of one organisation by first collecting the
 * IDs of its projects, then filtering the table by them.
 */
import type { ProjectLocation } from '../../src/services/projectLocations'
import { projectsOfOrganisation } from '../company/access'
import type { Organisation } from '../company/records'
import type { Store } from '../store/store'
import { defineTable } from '../store/table'

export interface StoredProjectLocation extends ProjectLocation {
  ProjectLocationID: string
  CityName: string
}

export const projectLocations = defineTable<StoredProjectLocation>('projectLocation', 'ProjectLocationID', {
  project: 'ProID',
})

/** The locations of the projects on which the organisation works. */
export function findLocationsOfOrganisation(store: Store, organisation: Organisation) {
  // A set, so that each location needs one lookup rather than a walk through the organisation's
  // projects.
  const mine = new Set(projectsOfOrganisation(store, organisation).map(({ ProID }) => ProID))
  return store
    .table(projectLocations)
    .all()
    .filter(({ ProID }) => mine.has(ProID))
}

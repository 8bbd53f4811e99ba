import { action } from '../../action'
import { findLocationsOfOrganisation } from '../../work/projectLocations'

export const GetList = action(({ store, asker }) => findLocationsOfOrganisation(store, asker.organisation))
export const GetMyOrgProjectLocationList = GetList

import { action } from '../../action'
import { locationsFor } from '../../work/projectLocations'

export const GetList = action(({ store, asker }) => locationsFor(store, asker.organisation))
export const GetMyOrgProjectLocationList = GetList

import { action } from '../../action'
import { firmFigures, listedFigures } from '../../figures/projectProblems'
import { locationsFor } from '../../work/projectLocations'

/** The cities in which the asker's organisation has projects. */
export const GetProjectCityList = action(({ store, asker }) => {
  const names = locationsFor(store, asker.organisation).map(({ CityName }) => CityName)
  return [...new Set(names)].map(NameCn => ({ NameCn }))
})

export const { byStatus: GetCheckProblemStatusCount, byContractor: GetCheckProblemContractorsCount } = listedFigures
export const { byStatus: GetRectificationOrgCheckProblemStatusCount } = firmFigures

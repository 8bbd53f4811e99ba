import { action, paged } from '../../action'
import { acceptancePhotos, buildingProgress } from '../../figures/buildingProgress'
import { firmProblemFigures, visibleProblemFigures } from '../../figures/projectProblems'
import { findLocationsOfOrganisation } from '../../work/projectLocations'

/** The cities in which the user's organisation has projects. */
export const GetProjectCityList = action(({ store, asker }) => {
  const names = findLocationsOfOrganisation(store, asker.organisation).map(({ CityName }) => CityName)
  return [...new Set(names)].map((NameCn) => ({ NameCn }))
})

export const { byStatus: GetCheckProblemStatusCount, byContractor: GetCheckProblemContractorsCount } =
  visibleProblemFigures
export const { byStatus: GetRectificationOrgCheckProblemStatusCount } = firmProblemFigures

export const GetProgressListByItem = action(buildingProgress)
export const GetProcessAcceptancePointImgDetailsList = action<Parameters<typeof acceptancePhotos>[0]['content']>(
  (call) => paged(acceptancePhotos(call), call.page),
)

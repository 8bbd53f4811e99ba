import { action, createPagedResult } from '../../action'
import { findAcceptancePhotos, findCompletedFloorsByUnit } from '../../figures/buildingProgress'
import { firmProblemFigureActions, visibleProblemFigureActions } from '../../figures/projectProblems'
import { findLocationsOfOrganisation } from '../../work/projectLocations'

/** The cities in which the user's organisation has projects. */
export const GetProjectCityList = action(({ store, asker }) => {
  const names = findLocationsOfOrganisation(store, asker.organisation).map(({ CityName }) => CityName)
  return [...new Set(names)].map((NameCn) => ({ NameCn }))
})

export const { byStatus: GetCheckProblemStatusCount, byContractor: GetCheckProblemContractorsCount } =
  visibleProblemFigureActions
export const { byStatus: GetRectificationOrgCheckProblemStatusCount } = firmProblemFigureActions

export const GetProgressListByItem = action(findCompletedFloorsByUnit)
export const GetProcessAcceptancePointImgDetailsList = action<Parameters<typeof findAcceptancePhotos>[0]['content']>(
  (call) => createPagedResult(findAcceptancePhotos(call), call.page),
)

import { checkTypes, figures, overview, projectProblems, regionFigures } from '../../figures/designInspections'

const RANKING = '800127'
const rates = figures(RANKING, regionFigures.rates)

export const GetGeneralDesc = figures(RANKING, overview)
export { rates as DesignInspectionRegionCompletedRate, rates as GetProjectOnTimeRateList }
export const GetCheckProblemNumberList = figures(RANKING, regionFigures.numbers)
export const GetProjectProblemNumberList = figures(RANKING, projectProblems)
export const DesignInspectionRegionCheckType = figures(RANKING, checkTypes)

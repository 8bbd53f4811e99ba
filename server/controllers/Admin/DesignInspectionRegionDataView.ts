import {
  designProblemCountsByCheckType,
  designFiguresAction,
  calculateDesignInspectionTotals,
  engineeringProblemCountsByRegion,
  designFiguresByRegion,
} from '../../figures/designInspections'

const RANKING = '800127'
const rates = designFiguresAction(RANKING, designFiguresByRegion.rates)

export const GetGeneralDesc = designFiguresAction(RANKING, calculateDesignInspectionTotals)
export { rates as DesignInspectionRegionCompletedRate, rates as GetProjectOnTimeRateList }
export const GetCheckProblemNumberList = designFiguresAction(RANKING, designFiguresByRegion.numbers)
export const GetProjectProblemNumberList = designFiguresAction(RANKING, engineeringProblemCountsByRegion)
export const DesignInspectionRegionCheckType = designFiguresAction(RANKING, designProblemCountsByCheckType)

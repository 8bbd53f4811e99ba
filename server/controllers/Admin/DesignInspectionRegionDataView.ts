import {
  designProblemsByCheckType,
  designFiguresAction,
  sumUpDesignInspections,
  engineeringProblemsByRegion,
  designFiguresByRegion,
} from '../../figures/designInspections'

const RANKING = '800127'
const rates = designFiguresAction(RANKING, designFiguresByRegion.rates)

export const GetGeneralDesc = designFiguresAction(RANKING, sumUpDesignInspections)
export { rates as DesignInspectionRegionCompletedRate, rates as GetProjectOnTimeRateList }
export const GetCheckProblemNumberList = designFiguresAction(RANKING, designFiguresByRegion.numbers)
export const GetProjectProblemNumberList = designFiguresAction(RANKING, engineeringProblemsByRegion)
export const DesignInspectionRegionCheckType = designFiguresAction(RANKING, designProblemsByCheckType)

import { figures, projectFigures } from '../../figures/designInspections'

const RANKING = '800127'
const rates = figures(RANKING, projectFigures.rates)
const numbers = figures(RANKING, projectFigures.numbers)

export { numbers as GetCheckProblemNumberList, numbers as GetInspectionNumberList }
export { rates as DesignInspectionProjectCompletedRate, rates as GetOnTimeRateList }

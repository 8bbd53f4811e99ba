import { designFiguresAction, designFiguresByProject } from '../../figures/designInspections'

const RANKING = '800127'
const rates = designFiguresAction(RANKING, designFiguresByProject.rates)
const numbers = designFiguresAction(RANKING, designFiguresByProject.numbers)

export { numbers as GetCheckProblemNumberList, numbers as GetInspectionNumberList }
export { rates as DesignInspectionProjectCompletedRate, rates as GetOnTimeRateList }

import { materialFigures } from '../../figures/areas'
import { report } from '../../figures/report'

export const GetMaterialAcceptanceReportStatistics = report('800707', call => {
  const { count, rate, overdue } = materialFigures(call)
  return { MaterialAcceptanceCount: count, OnTimeRate: rate, OverdueCount: overdue }
})

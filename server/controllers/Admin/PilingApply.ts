import { pilingFigures } from '../../figures/areas'
import { report } from '../../figures/report'

export const GetPilingSumAcount = report('800710', call => {
  const { count, rate, overdue } = pilingFigures(call)
  return { Sum: count, AcountPercent: rate, Bcount: overdue }
})

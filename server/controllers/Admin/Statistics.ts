import { foundationPitFigures } from '../../figures/areas'
import { report } from '../../figures/report'

export const GetFoundationPitCount = report('800708', call => {
  const { warnings, normal } = foundationPitFigures(call)
  return { BCount: warnings, CCount: normal }
})

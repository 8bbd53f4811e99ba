import { equipmentFigures } from '../../../figures/areas'
import { report } from '../../../figures/report'

export const GetEquipmentCount = report('800701', call => {
  const { machines, warnings } = equipmentFigures(call)
  return { Count: machines, ERCount: warnings }
})

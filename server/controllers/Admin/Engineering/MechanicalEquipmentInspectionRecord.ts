import { action, throwRefusal } from '../../../action'
import { equipmentInspections, mechanicalEquipment } from '../../../work/constructionEquipment'

export const GetDetails = action<string>(({ content, store }) => {
  const inspection = store.table(equipmentInspections).get(content) ?? throwRefusal('该巡检记录不存在')
  const { ProjectName, ParameterExtName, PrimaryCompanyName, ContractRangeName, Position } = store
    .table(mechanicalEquipment)
    .get(inspection.MEID)!
  return { ...inspection, ProjectName, ParameterExtName, PrimaryCompanyName, ContractRangeName, Position }
})

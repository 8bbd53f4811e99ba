import { action, createPagedResult, throwRefusal } from '../../../action'
import { requireProject } from '../../../company/access'
import { countMachinesWithWarnings, equipmentCountsByPlace } from '../../../figures/equipment'
import { reportAction } from '../../../figures/report'
import {
  EQUIPMENT_STATUS,
  findEquipmentInspections,
  findMachinesInUse,
  mechanicalEquipment,
} from '../../../work/constructionEquipment'

const REPORT_RIGHT = '800701'

export const GetEquipmentCount = reportAction(REPORT_RIGHT, countMachinesWithWarnings)
const places = reportAction(REPORT_RIGHT, equipmentCountsByPlace)
export { places as GetOrgEquipmentReport, places as GetProjectEquipmentReport }

interface MachineWish {
  ProjectID: string
  EnableStatus: number
}

export const GetAuthorityGetPage = action<MachineWish>((call) => {
  const { ProjectID, EnableStatus } = call.content
  requireProject(call, ProjectID)
  return createPagedResult(findMachinesInUse(call.store, { ProjectID, EnableStatus }), call.page)
})

export const GetDetails = action<string>(({ content, store }) => {
  const { EquipmentModel, ...machine } = store.table(mechanicalEquipment).get(content) ?? throwRefusal('该设备不存在')
  const inspections = findEquipmentInspections(store, content)
  return {
    MechanicalEquipmentModel: { ...machine, Status: inspections[0]?.Status ?? EQUIPMENT_STATUS.UNKNOWN },
    ExtModel: { EquipmentModel },
    RecordList: inspections.map(({ MEIRID, MEID, CreateTime, CreaterName, Status }) => ({
      MEIRID,
      MEID,
      CreateTime,
      CreaterName,
      Status,
    })),
  }
})

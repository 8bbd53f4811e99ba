import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import { whileWanted } from '@/native/waiting'
import { MeasureStatisticsService } from '@/services/measuredQuantity/statistics'
import { byIndex } from '@/utils'
import { NO_ID } from '@/utils/noId'
import { pause } from '@/utils/pause'

interface Building {
  BuildingID: string
  BuildingName: string
}

const HAND_OVER = 'paramsStr'
/** The list of units has to be out of sight before the page slides in, in ms. */
const LIST_GONE = 300

/** Null when the user has put the choice away. */
async function chooseUnit({ BuildingID, BuildingName }: Building) {
  const found = await whileWanted(() => MeasureStatisticsService.BuildingUnitList({ BuildingID, IsDeleted: false }))
  if (!found) return null
  const units = byIndex(found)
  if (units.length < 2) return { BuildingName, BuildingUnitID: units[0]?.BuildingUnitID ?? NO_ID }
  const unit = await NativeUI.showList(units, 'UnitName')
  return unit && { BuildingName: `${BuildingName}-${unit.UnitName}`, BuildingUnitID: unit.BuildingUnitID }
}

/** What was measured on the floors of a building, or of the unit that the user chooses; of the first item, unless one is given. */
export async function openFloorSummary(building: Building, item?: { MeasureItemID: string; MeasureItemName: string }) {
  const unit = await chooseUnit(building)
  if (!unit) return
  NativeUtil.session(HAND_OVER, { ...item, BuildingID: building.BuildingID, ...unit })
  await pause(LIST_GONE)
  return NativeUtil.openPage('onlineFloorSummaryStatistics', { session: HAND_OVER })
}

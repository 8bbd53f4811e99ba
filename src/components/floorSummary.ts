import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import { runUntilDismissed } from '@/native/waiting'
import { MeasureStatisticsService } from '@/services/measuredQuantity/statistics'
import { sortedByObjIndex } from '@/utils'
import { NO_ID } from '@/utils/noId'
import { pause } from '@/utils/pause'

interface Building {
  BuildingID: string
  BuildingName: string
}

const HAND_OVER = 'paramsStr'
/** In ms. The list of units closes in this time, before the page slides in. */
const LIST_GONE = 300

/** Returns null if the user closes the list or its waiting layer. */
async function chooseUnit({ BuildingID, BuildingName }: Building) {
  const found = await runUntilDismissed(() =>
    MeasureStatisticsService.BuildingUnitList({ BuildingID, IsDeleted: false }),
  )
  if (!found) return null
  const units = sortedByObjIndex(found)
  if (units.length < 2) return { BuildingName, BuildingUnitID: units[0]?.BuildingUnitID ?? NO_ID }
  const unit = await NativeUI.showList(units, 'UnitName')
  return unit && { BuildingName: `${BuildingName}-${unit.UnitName}`, BuildingUnitID: unit.BuildingUnitID }
}

/**
 * Opens the results measured on the floors of a building. If it has several units, the user first chooses one. Without
 * `item` the page begins with the first measured item.
 */
export async function openFloorSummary(building: Building, item?: { MeasureItemID: string; MeasureItemName: string }) {
  const unit = await chooseUnit(building)
  if (!unit) return
  NativeUtil.session(HAND_OVER, { ...item, BuildingID: building.BuildingID, ...unit })
  await pause(LIST_GONE)
  return NativeUtil.openPage('onlineFloorSummaryStatistics', { session: HAND_OVER })
}

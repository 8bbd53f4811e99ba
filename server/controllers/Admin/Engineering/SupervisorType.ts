import type { StationCatalogue } from '../../../../src/services/stationManagement/copies'
import { action } from '../../../action'
import { type ChangesRequest, lastDownloadTime } from '../../../company/changes'
import { stationCheckItems, stationTargets, stationTypes } from '../../../dictionaries/stationTypes'

/** The types of side stations, their check items and values to measure that have changed since the last download. */
export const SupervisorTypeSyncList = action<ChangesRequest>(({ content, store }): StationCatalogue => {
  const since = lastDownloadTime(content)
  return {
    SupervisorTypeList: store.table(stationTypes).changedSince(since),
    CheckItemList: store.table(stationCheckItems).changedSince(since),
    TargetList: store.table(stationTargets).changedSince(since),
  }
})

import { action, createPagedResult, parseTime, type SignedCall } from '../../action'
import { filterRows } from '../../company/lists'
import { measuredResultsOfRoom } from '../../figures/homeFiles'
import { measureCountsByBuilding, calculateMeasurementTotals, measureCountsByPlace } from '../../figures/measurements'
import {
  passRatesByBuilding,
  passRatesByFloor,
  passRatesByRoom,
  passRatesByMeasureItem,
} from '../../figures/measureRates'
import { reportAction } from '../../figures/report'
import {
  findMeasurementsWithPoints,
  readMeasurement,
  type MeasurementRequest,
  saveMeasurement,
} from '../../work/measuredQuantity'

export const right = '800103'

export const Save = action<MeasurementRequest>((call) => readMeasurement(call, saveMeasurement(call, call.content)))
export const BatchSave = action<MeasurementRequest[]>((call) =>
  call.content.map((wish, place) => saveMeasurement(call, wish, place)),
)

export const GetSingleDetails = action<string>((call) => readMeasurement(call, call.content))

type Filter = Record<string, unknown>

function headsFor({ content, store }: SignedCall<Filter>) {
  const from = parseTime(content?.CreateStarTime) ?? -Infinity
  const to = parseTime(content?.CreateEndTime) ?? Infinity
  return filterRows(
    findMeasurementsWithPoints(store).map(({ MeasureModel }) => MeasureModel),
    content,
  ).filter(({ CreateTime }) => Number(parseTime(CreateTime)) >= from && Number(parseTime(CreateTime)) < to + 1000)
}

export const List = action<Filter>(headsFor)
export const GetPageList = action<Filter>((call) => createPagedResult(headsFor(call), call.page))

export const GetMeasurePassRateBuildingNew = action(passRatesByBuilding)
export const GetMeasurePassRateFloor = action(passRatesByFloor)
export const GetMeasurePassRateRoom = action(passRatesByRoom)
export const GetMeasurePassRateChildListRoom = action(measuredResultsOfRoom)

export const GetMeasurePassRate = action(passRatesByMeasureItem)

const REPORT_RIGHT = '800702'

export const GetMeasureCount = reportAction(REPORT_RIGHT, calculateMeasurementTotals)
export const GetBuildMeasureCountList = reportAction(REPORT_RIGHT, measureCountsByBuilding)
const places = reportAction(REPORT_RIGHT, measureCountsByPlace)
export { places as GetProjectMeasureCountList, places as GetRegionMeasureCountList }

import { action, paged, readTime, type SignedCall } from '../../action'
import { filtered } from '../../company/lists'
import { measuredChildren } from '../../figures/homeFiles'
import { measureBuildings, measureFigures, measurePlaces } from '../../figures/measurements'
import { buildingRates, floorRates, roomRates, sectionRates } from '../../figures/measureRates'
import { report } from '../../figures/report'
import { measuredIn, measureRecord, type MeasureWish, saveMeasurement } from '../../work/measuredQuantity'

export const right = '800103'

export const Save = action<MeasureWish>((call) => measureRecord(call, saveMeasurement(call, call.content)))
export const BatchSave = action<MeasureWish[]>((call) =>
  call.content.map((wish, place) => saveMeasurement(call, wish, place)),
)

export const GetSingleDetails = action<string>((call) => measureRecord(call, call.content))

type Filter = Record<string, unknown>

function headsFor({ content, store }: SignedCall<Filter>) {
  const from = readTime(content?.CreateStarTime) ?? -Infinity
  const to = readTime(content?.CreateEndTime) ?? Infinity
  return filtered(
    measuredIn(store).map(({ MeasureModel }) => MeasureModel),
    content,
  ).filter(({ CreateTime }) => Number(readTime(CreateTime)) >= from && Number(readTime(CreateTime)) < to + 1000)
}

export const List = action<Filter>(headsFor)
export const GetPageList = action<Filter>((call) => paged(headsFor(call), call.page))

export const GetMeasurePassRateBuildingNew = action(buildingRates)
export const GetMeasurePassRateFloor = action(floorRates)
export const GetMeasurePassRateRoom = action(roomRates)
export const GetMeasurePassRateChildListRoom = action(measuredChildren)

/** The three parties' own rates of what was measured in a section. */
export const GetMeasurePassRate = action(sectionRates)

const REPORT_RIGHT = '800702'

export const GetMeasureCount = report(REPORT_RIGHT, measureFigures)
export const GetBuildMeasureCountList = report(REPORT_RIGHT, measureBuildings)
const places = report(REPORT_RIGHT, measurePlaces)
export { places as GetProjectMeasureCountList, places as GetRegionMeasureCountList }

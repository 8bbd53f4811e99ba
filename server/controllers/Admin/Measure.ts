import { action, paged, readTime, type SignedCall } from '../../action'
import { filtered } from '../../company/lists'
import { buildingRates, floorRates, measureFigures, roomRates, sectionRates } from '../../figures/measureRates'
import { report } from '../../figures/report'
import { measurements, measureRecord, type MeasureWish, saveMeasurement } from '../../work/measurements'

export const right = '800103'

const RIGHT = '800103'

const saving = <Content>(run: Parameters<typeof action<Content>>[0]) => action<Content>(call => {
  call.asker.need(RIGHT)
  return run(call)
})

export const Save = saving<MeasureWish>(call => measureRecord(call, saveMeasurement(call, call.content)))
export const BatchSave = saving<MeasureWish[]>(call => call.content.map(wish => saveMeasurement(call, wish)))

export const GetSingleDetails = action<string>(call => measureRecord(call, call.content))

type Filter = Record<string, unknown>

function headsFor({ content, store }: SignedCall<Filter>) {
  const from = readTime(content?.CreateStarTime) ?? -Infinity
  const to = readTime(content?.CreateEndTime) ?? Infinity
  return filtered(store.table(measurements).all().map(({ MeasureModel }) => MeasureModel), content)
    .filter(({ CreateTime }) => Number(readTime(CreateTime)) >= from && Number(readTime(CreateTime)) < to + 1000)
}

export const List = action<Filter>(headsFor)
export const GetPageList = action<Filter>(call => paged(headsFor(call), call.page))

export const GetMeasurePassRateBuildingNew = action(buildingRates)
export const GetMeasurePassRateFloor = action(floorRates)
export const GetMeasurePassRateRoom = action(roomRates)

/** The three parties' own rates of what was measured in a section. */
export const GetMeasurePassRate = action(sectionRates)

export const GetMeasureCount = report('800702', call => {
  const { records, passRate } = measureFigures(call)
  return { ActualRecordCount: records, PassRate: passRate }
})

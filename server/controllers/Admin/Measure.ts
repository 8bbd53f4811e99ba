import { action } from '../../action'
import { measureFigures } from '../../figures/areas'
import { report } from '../../figures/report'
import { type MeasureWish, saveMeasurement } from '../../work/measurements'

export const BatchSave = action<MeasureWish[]>(call => call.content.map(wish => saveMeasurement(call, wish)))

export const GetMeasureCount = report('800702', call => {
  const { records, passRate } = measureFigures(call)
  return { ActualRecordCount: records, PassRate: passRate }
})

import { action } from '../../action'
import { type MeasureWish, saveMeasurement } from '../../work/measurements'

export const BatchSave = action<MeasureWish[]>(call => call.content.map(wish => saveMeasurement(call, wish)))

import type { MeasurePointsDetail } from '../../../src/services/measuredQuantity/records'
import { action } from '../../action'
import { projectChangesAction } from '../../company/changes'
import { measuredPoints, saveMeasuredPoints } from '../../work/measuredQuantity'

export const right = '800103'

export const GetList = projectChangesAction(measuredPoints, 'ProjectID')
export const Save = action<MeasurePointsDetail[]>((call) => saveMeasuredPoints(call, call.content))

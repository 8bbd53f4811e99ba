import type { MeasurePointsDetail } from '../../../src/services/measuredQuantity/records'
import { action } from '../../action'
import { changesOfProjects } from '../../company/changes'
import { measuredPoints, saveMeasuredPoints } from '../../work/measuredQuantity'

export const right = '800103'

export const GetList = changesOfProjects(measuredPoints, 'ProjectID')
export const Save = action<MeasurePointsDetail[]>((call) => saveMeasuredPoints(call, call.content))

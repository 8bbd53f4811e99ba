import { type Check, needs } from '@/components/form'
import { needsRectifier } from '@/components/recordForm'
import type { LocalProblem, ProblemPlace } from '@/services/checkProblems'
import { emptyValues, hasMark, problemOf } from './problemValues'
import { type MissionStatus } from '@/sync/missionStatus'

/** A problem that comes up in the course of other work, which gives its place, its marks and its check item. */
export const emptyFound = {
  ...emptyValues,
  CheckBatchID: '',
  CheckBatchName: '',
  position: '',
  ProblemLevel: '一般' as string | null,
  ProblemSupplement: '',
}

export type FoundValues = typeof emptyFound

export const foundChecks: Check<FoundValues>[] = [
  needs('position', '请选择部位'),
  hasMark,
  needs('CheckItemID', '请选择检查项'),
  needs('ProblemDescription', '请选择问题描述'),
  needs('ProblemLevel', '请选择问题等级'),
  needs('ContractorsID', '请选择责任单位'),
  needsRectifier,
  needs('RectificationDate', '请选择整改日期'),
  needs('RetestID', '请选择复验人'),
]

const places: readonly (keyof ProblemPlace | 'position')[] = [
  'BuildingID',
  'BuildingName',
  'BuildingUnitID',
  'BuildingUnitName',
  'FloorID',
  'FloorName',
  'RoomID',
  'RoomName',
  'position',
]

/** The record, as a draft (0) or waiting to be sent (200). */
export const foundProblemOf = (values: FoundValues, missionStatus: MissionStatus): LocalProblem => ({
  ...problemOf(values),
  ...Object.fromEntries(places.map((field) => [field, values[field] || null])),
  RectificationDate: values.RectificationDate && `${values.RectificationDate} 23:59:59`,
  missionStatus,
})

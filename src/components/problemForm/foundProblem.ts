import { type FormCheck, createRequiredFieldCheck } from '@/components/form'
import { requiredRectifierCheck } from '@/components/recordForm'
import type { LocalProblem, ProblemPlace } from '@/services/checkProblems'
import { emptyProblemValues, requiredMarkCheck, localProblemFromValues } from './problemValues'
import { type MissionStatus } from '@/sync/missionStatus'

/** Initial values for a problem found during site supervision or a measurement. */
export const emptyFoundProblemValues = {
  ...emptyProblemValues,
  CheckBatchID: '',
  CheckBatchName: '',
  position: '',
  ProblemLevel: '一般' as string | null,
  ProblemSupplement: '',
}

export type FoundProblemValues = typeof emptyFoundProblemValues

export const foundProblemChecks: FormCheck<FoundProblemValues>[] = [
  createRequiredFieldCheck('position', '请选择部位'),
  requiredMarkCheck,
  createRequiredFieldCheck('CheckItemID', '请选择检查项'),
  createRequiredFieldCheck('ProblemDescription', '请选择问题描述'),
  createRequiredFieldCheck('ProblemLevel', '请选择问题等级'),
  createRequiredFieldCheck('ContractorsID', '请选择责任单位'),
  requiredRectifierCheck,
  createRequiredFieldCheck('RectificationDate', '请选择整改日期'),
  createRequiredFieldCheck('RetestID', '请选择复验人'),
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

/** Returns the record to store. `missionStatus` tells whether it is a draft or waits to be sent. */
export const localProblemFromFoundProblemValues = (
  values: FoundProblemValues,
  missionStatus: MissionStatus,
): LocalProblem => ({
  ...localProblemFromValues(values),
  ...Object.fromEntries(places.map((field) => [field, values[field] || null])),
  RectificationDate: values.RectificationDate && `${values.RectificationDate} 23:59:59`,
  missionStatus,
})

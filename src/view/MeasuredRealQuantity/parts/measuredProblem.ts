import { shell } from '@shell'
import type { Check } from '@/components/form'
import { handedOver } from '@/components/handOver'
import { emptyValues, freshValues, problemOf, valuesOfDraft } from '@/components/problemForm'
import { NativeUtil } from '@/native'
import type { LocalProblem, PlanMark } from '@/services/checkProblems'
import { CheckProblemService } from '@/services/checkProblems'
import type { MeasuredPart } from '@/services/measuredQuantity/points'

const HAND_OVER = 'realQuantityCheckProblem'
const RECENT = 'LATELY_PROBLEM_DATA'
const MEASURED = 3
const DAYS = 7

/** What the plan hands over, once its record is with the server. */
export interface MeasuredProblem {
  selectRoomArr: MeasuredPart
  /** Where values are out of tolerance. */
  checkPointList: PlanMark[]
  /** The measurement. */
  CheckBatchID: string
  ProjectPicUrl?: string | null
  checkItemID: string
  checkItemName: string
}

/** A problem whose place, marks and check item come from a measurement. */
export const emptyMeasured = {
  ...emptyValues, CheckProblemType: MEASURED as number | null, CheckBatchID: '', CheckBatchName: '', position: '',
  ProblemDescription: '实测不合格', ProblemLevel: '一般' as string | null, ProblemSupplement: '',
}

export type MeasuredValues = typeof emptyMeasured

export const measuredChecks: Check<MeasuredValues>[] = [
  [({ position }) => position, '请选择部位'],
  [({ IsMark }) => IsMark.length, '请标记位置', '位置标记'],
  [({ CheckItemID }) => CheckItemID, '请选择检查项'],
  [({ ProblemDescription }) => ProblemDescription, '请选择问题描述'],
  [({ ProblemLevel }) => ProblemLevel, '请选择问题等级'],
  [({ ContractorsID }) => ContractorsID, '请选择责任单位'],
  [({ RectificationID, RectificationOrgID }) => RectificationID && RectificationOrgID, '请选择整改人'],
  [({ RectificationDate }) => RectificationDate, '请选择整改日期', '整改期限'],
  [({ RetestID }) => RetestID, '请选择复验人'],
]

const positionOf = ({ BuildingName, UnitName, FloorName, RoomName }: MeasuredPart) =>
  [BuildingName, UnitName && `${UnitName}单元`, FloorName && `${FloorName}层`, RoomName].map((part) => part ?? '').join('\n')

/** This form has names of its own for what it remembers, under a key that it shares. */
interface Recent {
  liabilityCompanyId?: string
  liabilityCompanyName?: string
  RectificationOrgID?: string
  rectificationPeopleId?: string
  rectificationPeopleName?: string
}

function recentPeople() {
  const recent = NativeUtil.storage<Recent>(RECENT) ?? {}
  return {
    ContractorsID: recent.liabilityCompanyId ?? '', ContractorsName: recent.liabilityCompanyName ?? '',
    RectificationOrgID: recent.RectificationOrgID ?? '', RectificationID: recent.rectificationPeopleId ?? '',
    RectificationName: recent.rectificationPeopleName ?? '',
  }
}

const partOf = ({
  BuildingID, BuildingName, BuildingUnitID, BuildingUnitName: UnitName, FloorID, FloorName, RoomID, RoomName, position,
}: MeasuredValues) => ({ BuildingID, BuildingName, BuildingUnitID, UnitName, FloorID, FloorName, RoomID, RoomName, position })

export function keepRecent(values: MeasuredValues) {
  const { CheckItemID: checkItemID, CheckItemName: checkItemName } = values
  NativeUtil.storage(RECENT, {
    building: partOf(values), ProjectPicUrl: values.ProjectPicUrl, liabilityCompanyId: values.ContractorsID,
    liabilityCompanyName: values.ContractorsName, RectificationOrgID: values.RectificationOrgID,
    rectificationPeopleId: values.RectificationID, rectificationPeopleName: values.RectificationName,
    [MEASURED]: { checkItemID, checkItemName },
  })
}

/** Null when nobody has measured. */
export function newMeasured(): Partial<MeasuredValues> | null {
  const found = handedOver<MeasuredProblem>(HAND_OVER)
  if (!found?.CheckBatchID || !found.checkItemID) return null
  const { selectRoomArr: part, checkPointList, CheckBatchID, ProjectPicUrl, checkItemID, checkItemName } = found
  const { BuildingID, BuildingName, BuildingUnitID, UnitName, FloorID, FloorName, RoomID, RoomName } = part
  return {
    ...freshValues({ days: DAYS }), ...recentPeople(), CheckBatchID, CheckItemID: checkItemID, CheckItemName: checkItemName,
    ProjectPicUrl: ProjectPicUrl ?? '', IsMark: checkPointList, position: positionOf(part), BuildingID, BuildingName,
    BuildingUnitID, BuildingUnitName: UnitName ?? '', FloorID, FloorName, RoomID, RoomName: RoomName ?? '',
  }
}

export async function measuredDraft(saveLocalTime: string) {
  const draft = await CheckProblemService.readDraft(saveLocalTime)
  if (!draft) shell.toast('参数错误')
  return { draft, values: { ...freshValues({ days: DAYS }), ...(draft && valuesOfDraft(draft)) } as Partial<MeasuredValues> }
}

const places = [
  'BuildingID', 'BuildingName', 'BuildingUnitID', 'BuildingUnitName', 'FloorID', 'FloorName', 'RoomID', 'RoomName', 'position',
] as const

/** The record, as a draft (0) or waiting for the next synchronisation (200). */
export const measuredProblemOf = (values: MeasuredValues, missionStatus: 0 | 200): LocalProblem => ({
  ...problemOf(values), ...Object.fromEntries(places.map((field) => [field, values[field] || null])),
  RectificationDate: values.RectificationDate && `${values.RectificationDate} 23:59:59`, missionStatus,
})

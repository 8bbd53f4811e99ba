import { shell } from '@shell'
import type { Check } from '@/components/form'
import { handedOver } from '@/components/handOver'
import { emptyFound, foundChecks, type FoundValues, freshValues, valuesOfDraft } from '@/components/problemForm'
import { NativeUtil } from '@/native'
import { type LocalProblem, type PlanMark, positionText, CHECK_PROBLEM_TYPE } from '@/services/checkProblems'
import type { MeasuredPart } from '@/services/measuredQuantity/points'

const HAND_OVER = 'realQuantityCheckProblem'
const RECENT = 'LATELY_PROBLEM_DATA'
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
  ...emptyFound,
  CheckProblemType: CHECK_PROBLEM_TYPE.MEASURED as number | null,
  ProblemDescription: '实测不合格',
}

const [hasPlace, ...others] = foundChecks
/** Without a mark nothing was out of tolerance, whether there is a plan or not. */
export const measuredChecks: Check<FoundValues>[] = [
  hasPlace!,
  [({ IsMark }) => IsMark.length, '请标记位置', 'IsMark'],
  ...others,
]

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
    ContractorsID: recent.liabilityCompanyId ?? '',
    ContractorsName: recent.liabilityCompanyName ?? '',
    RectificationOrgID: recent.RectificationOrgID ?? '',
    RectificationID: recent.rectificationPeopleId ?? '',
    RectificationName: recent.rectificationPeopleName ?? '',
  }
}

const partOf = ({
  BuildingID,
  BuildingName,
  BuildingUnitID,
  BuildingUnitName: UnitName,
  FloorID,
  FloorName,
  RoomID,
  RoomName,
  position,
}: FoundValues) => ({
  BuildingID,
  BuildingName,
  BuildingUnitID,
  UnitName,
  FloorID,
  FloorName,
  RoomID,
  RoomName,
  position,
})

export function keepRecent(values: FoundValues) {
  const { CheckItemID: checkItemID, CheckItemName: checkItemName } = values
  NativeUtil.storage(RECENT, {
    building: partOf(values),
    ProjectPicUrl: values.ProjectPicUrl,
    liabilityCompanyId: values.ContractorsID,
    liabilityCompanyName: values.ContractorsName,
    RectificationOrgID: values.RectificationOrgID,
    rectificationPeopleId: values.RectificationID,
    rectificationPeopleName: values.RectificationName,
    [CHECK_PROBLEM_TYPE.MEASURED]: { checkItemID, checkItemName },
  })
}

/** Null when nobody has measured. */
export function newMeasured(): Partial<FoundValues> | null {
  const found = handedOver<MeasuredProblem>(HAND_OVER)
  if (!found?.CheckBatchID || !found.checkItemID) return null
  const { selectRoomArr: part, checkPointList, CheckBatchID, ProjectPicUrl, checkItemID, checkItemName } = found
  const { BuildingID, BuildingName, BuildingUnitID, UnitName, FloorID, FloorName, RoomID, RoomName } = part
  return {
    ...freshValues({ days: DAYS }),
    ...recentPeople(),
    CheckBatchID,
    CheckItemID: checkItemID,
    CheckItemName: checkItemName,
    ProjectPicUrl: ProjectPicUrl ?? '',
    IsMark: checkPointList,
    position: positionText(part),
    BuildingID,
    BuildingName,
    BuildingUnitID,
    BuildingUnitName: UnitName ?? '',
    FloorID,
    FloorName,
    RoomID,
    RoomName: RoomName ?? '',
  }
}

export function measuredDraft(draft?: LocalProblem): Partial<FoundValues> {
  if (!draft) shell.toast('参数错误')
  return { ...freshValues({ days: DAYS }), ...(draft && valuesOfDraft(draft)) }
}

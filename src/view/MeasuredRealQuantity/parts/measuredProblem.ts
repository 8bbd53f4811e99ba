import { shell } from '@shell'
import type { FormCheck } from '@/components/form'
import { readHandedOverRecord } from '@/components/handOver'
import {
  emptyFoundProblemValues,
  foundProblemChecks,
  type FoundProblemValues,
  newProblemValues,
  problemValuesOfDraft,
} from '@/components/problemForm'
import { NativeUtil } from '@/native'
import { type LocalProblem, type PlanMark, problemPlaceInLines, CHECK_PROBLEM_TYPE } from '@/services/checkProblems'
import type { MeasuredFloorOrRoom } from '@/services/measuredQuantity/points'

const HAND_OVER = 'realQuantityCheckProblem'
const RECENT = 'LATELY_PROBLEM_DATA'
const DAYS = 7

/** What the plan passes on to the form for a problem, once the measurement was sent. */
export interface MeasurementForProblem {
  selectRoomArr: MeasuredFloorOrRoom
  /** Places on the plan where values are out of tolerance. */
  checkPointList: PlanMark[]
  /** Id of the measurement. */
  CheckBatchID: string
  ProjectPicUrl?: string | null
  checkItemID: string
  checkItemName: string
}

/** The initial values of the form for a problem that a measurement has found. */
export const emptyMeasuredProblem = {
  ...emptyFoundProblemValues,
  CheckProblemType: CHECK_PROBLEM_TYPE.MEASURED as number | null,
  ProblemDescription: '实测不合格',
}

const [hasPlace, ...others] = foundProblemChecks
/** Requires marks even if the plan can't be shown: they are the places where values are out of tolerance. */
export const measuredProblemChecks: FormCheck<FoundProblemValues>[] = [
  hasPlace!,
  [({ IsMark }) => IsMark.length, '请标记位置', 'IsMark'],
  ...others,
]

/** The people last chosen in a form for a problem. The storage has its own names for the fields. */
interface Recent {
  /** Holds `ProID`, too. Outside `building`, the form for daily problems would take over this entry. */
  building?: { ProID?: string }
  liabilityCompanyId?: string
  liabilityCompanyName?: string
  RectificationOrgID?: string
  rectificationPeopleId?: string
  rectificationPeopleName?: string
}

function recentPeople(ProID: string) {
  const stored = NativeUtil.storage<Recent>(RECENT)
  // Other firms work on another project.
  const recent: Recent = stored?.building?.ProID === ProID ? stored : {}
  return {
    ContractorsID: recent.liabilityCompanyId ?? '',
    ContractorsName: recent.liabilityCompanyName ?? '',
    RectificationOrgID: recent.RectificationOrgID ?? '',
    RectificationID: recent.rectificationPeopleId ?? '',
    RectificationName: recent.rectificationPeopleName ?? '',
  }
}

const partOf = ({
  ProID,
  BuildingID,
  BuildingName,
  BuildingUnitID,
  BuildingUnitName: UnitName,
  FloorID,
  FloorName,
  RoomID,
  RoomName,
  position,
}: FoundProblemValues) => ({
  ProID,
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

export function storeRecentMeasuredProblemChoices(values: FoundProblemValues) {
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

/** Creates a problem from the measurement that the plan has passed on. Returns null if there is none. */
export function createProblemFromMeasurement(): Partial<FoundProblemValues> | null {
  const found = readHandedOverRecord<MeasurementForProblem>(HAND_OVER)
  if (!found?.CheckBatchID || !found.checkItemID) return null
  const { selectRoomArr: part, checkPointList, CheckBatchID, ProjectPicUrl, checkItemID, checkItemName } = found
  const { BuildingID, BuildingName, BuildingUnitID, UnitName, FloorID, FloorName, RoomID, RoomName } = part
  const fresh = newProblemValues({ daysToDeadline: DAYS })
  return {
    ...fresh,
    ...recentPeople(fresh.ProID),
    CheckBatchID,
    CheckItemID: checkItemID,
    CheckItemName: checkItemName,
    ProjectPicUrl: ProjectPicUrl ?? '',
    IsMark: checkPointList,
    position: problemPlaceInLines(part),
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

export function measuredProblemFromDraft(draft?: LocalProblem): Partial<FoundProblemValues> {
  if (!draft) shell.toast('参数错误')
  return { ...newProblemValues({ daysToDeadline: DAYS }), ...(draft && problemValuesOfDraft(draft)) }
}

import { type Check, needs } from '@/components/form'
import { emptyValues, freshValues, problemOf, type ProblemKind } from '@/components/problemForm'
import { needsRectifier } from '@/components/recordForm'
import { NativeUtil } from '@/native'
import { placeText, PROBLEM_STATUS, PROBLEM_TYPE } from '@/services/checkProblems'
import type { InspectionBatchModel } from '@/services/specialInspection'

export const levels = ['个别问题', '突出问题', '系统问题']

const empty = {
  ...emptyValues,
  CheckBatchID: '',
  CheckBatchName: '',
  RectificationRequest: '',
  /** Its people are named here; otherwise somebody has to assign it. */
  IsDirect: false,
}

type SpecialValues = typeof empty

/** "3#楼-2单元5层502" */
export const positionText = (place: SpecialValues) =>
  `${place.BuildingName}${place.BuildingUnitName && '-'}${placeText({ ...place, BuildingName: '' })}`

const whenDirect = ([holds, ...rest]: Check<SpecialValues>): Check<SpecialValues> => [
  (values) => !values.IsDirect || holds(values),
  ...rest,
]

const checks: Check<SpecialValues>[] = [
  [({ pics }) => pics.length, '至少拍摄一张问题图片', 'pics'],
  needs('CheckItemID', '请选择检查项'),
  [({ ProblemDescription }) => ProblemDescription.trim(), '请选择或输入问题描述', 'ProblemDescription'],
  needs('ProblemLevel', '请选择问题等级'),
  needs('RectificationDate', '请选择整改期限'),
  whenDirect(needsRectifier),
  whenDirect(needs('RetestID', '请选择复验人')),
]

const nobody = {
  ContractorsID: '',
  ContractorsName: '',
  RectificationOrgID: '',
  RectificationID: '',
  RectificationName: '',
  RetestOrgID: '',
  RetestID: '',
  RetestName: '',
  CcAccountStr: '',
  CcAccountNameStr: '',
}

interface Finding {
  CheckItemID: string
  CheckItemName: string
  /** Under this name the batch was handed over. */
  session: string
}

type Batch = Pick<
  InspectionBatchModel,
  'InspectionBatchID' | 'InspectionBatchName' | 'CcAccountStr' | 'CcAccountNameStr'
>

/** A problem that was found on a check item of a batch. */
export const specialProblem = ({ CheckItemID, CheckItemName, session }: Finding): ProblemKind<SpecialValues> => ({
  empty,
  checks,
  lines: ['410', '342'],
  levels: () => levels,
  fresh(settings) {
    const batch = NativeUtil.session<Batch>(session)
    return {
      ...freshValues(settings),
      CheckItemID,
      CheckItemName,
      ProblemLevel: settings.days === null ? null : levels[0]!,
      CheckBatchID: batch?.InspectionBatchID ?? '',
      CheckBatchName: batch?.InspectionBatchName ?? '',
      CcAccountStr: batch?.CcAccountStr ?? '',
      CcAccountNameStr: batch?.CcAccountNameStr ?? '',
    }
  },
  record: (values) => ({
    ...problemOf(values),
    ProblemType: PROBLEM_TYPE.SPECIAL,
    IsDirect: values.IsDirect,
    // Daily inspections alone name it.
    CheckProblemType: undefined,
    ...(values.IsDirect ? { Status: PROBLEM_STATUS.OPEN } : { ...nobody, Status: PROBLEM_STATUS.UNASSIGNED }),
  }),
  // Floors may share a plan, and then what is marked on it, too.
  manners: { sign: 's_p', markedOn: ({ ProjectPicUrl }) => ProjectPicUrl, needsUnit: false, unlisted: levels[0] },
})

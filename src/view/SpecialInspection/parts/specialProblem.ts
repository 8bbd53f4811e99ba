import { type FormCheck, createRequiredFieldCheck } from '@/components/form'
import {
  emptyProblemValues,
  newProblemValues,
  localProblemFromValues,
  type ProblemFormKind,
} from '@/components/problemForm'
import { requiredRectifierCheck } from '@/components/recordForm'
import { NativeUtil } from '@/native'
import { problemPlaceText, PROBLEM_STATUS, PROBLEM_TYPE } from '@/services/checkProblems'
import type { InspectionBatchModel } from '@/services/specialInspection'

export const SPECIAL_PROBLEM_LEVELS = ['个别问题', '突出问题', '系统问题']

const empty = {
  ...emptyProblemValues,
  CheckBatchID: '',
  CheckBatchName: '',
  RectificationRequest: '',
  /** Whether the user names the rectifier and retester himself. Otherwise the problem is saved as unassigned. */
  IsDirect: false,
}

type SpecialValues = typeof empty

/** The position of a problem as text, for example "3#楼-2单元5层502". */
export const positionText = (place: SpecialValues) =>
  `${place.BuildingName}${place.BuildingUnitName && '-'}${problemPlaceText({ ...place, BuildingName: '' })}`

const whenDirect = ([holds, ...rest]: FormCheck<SpecialValues>): FormCheck<SpecialValues> => [
  (values) => !values.IsDirect || holds(values),
  ...rest,
]

const checks: FormCheck<SpecialValues>[] = [
  [({ pics }) => pics.length, '至少拍摄一张问题图片', 'pics'],
  createRequiredFieldCheck('CheckItemID', '请选择检查项'),
  [({ ProblemDescription }) => ProblemDescription.trim(), '请选择或输入问题描述', 'ProblemDescription'],
  createRequiredFieldCheck('ProblemLevel', '请选择问题等级'),
  createRequiredFieldCheck('RectificationDate', '请选择整改期限'),
  whenDirect(requiredRectifierCheck),
  whenDirect(createRequiredFieldCheck('RetestID', '请选择复验人')),
]

const noPeople = {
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
  /** The session key under which the opening page has stored the batch. */
  session: string
}

type Batch = Pick<
  InspectionBatchModel,
  'InspectionBatchID' | 'InspectionBatchName' | 'CcAccountStr' | 'CcAccountNameStr'
>

/** Describes the form for a problem that was found on a check item of a batch. */
export const specialProblemFormKind = ({
  CheckItemID,
  CheckItemName,
  session,
}: Finding): ProblemFormKind<SpecialValues> => ({
  empty,
  checks,
  logLabels: ['410', '342'],
  levels: () => SPECIAL_PROBLEM_LEVELS,
  valuesOfNewProblem(settings) {
    const batch = NativeUtil.session<Batch>(session)
    return {
      ...newProblemValues(settings),
      CheckItemID,
      CheckItemName,
      ProblemLevel: settings.daysToDeadline === null ? null : SPECIAL_PROBLEM_LEVELS[0]!,
      CheckBatchID: batch?.InspectionBatchID ?? '',
      CheckBatchName: batch?.InspectionBatchName ?? '',
      CcAccountStr: batch?.CcAccountStr ?? '',
      CcAccountNameStr: batch?.CcAccountNameStr ?? '',
    }
  },
  toRecord: (values) => ({
    ...localProblemFromValues(values),
    ProblemType: PROBLEM_TYPE.SPECIAL,
    IsDirect: values.IsDirect,
    // Problems of special inspections are sent without this field.
    CheckProblemType: undefined,
    ...(values.IsDirect ? { Status: PROBLEM_STATUS.OPEN } : { ...noPeople, Status: PROBLEM_STATUS.UNASSIGNED }),
  }),
  // Marks belong to a plan picture: they stay when the user chooses another floor with the same plan.
  chooserOptions: {
    eventSign: 's_p',
    planKeyOf: ({ ProjectPicUrl }) => ProjectPicUrl,
    needsUnit: false,
    unlistedLevel: SPECIAL_PROBLEM_LEVELS[0],
  },
})

import { type FormCheck, createRequiredFieldCheck, newSaveLocalTime } from '@/components/form'
import { dayFromToday } from '@/components/problemForm'
import { NativeUtil } from '@/native'
import type { GridPhoto } from '@/native/photos/gridPhotos'
import type { PhotoRecord } from '@/native/photos/records'
import { MUST_RECTIFY_TYPE } from '@/services/designInspection'
import type { DesignImage, DesignProblemDraft, LocalDesignProblem } from '@/services/designInspection'
import { MISSION_STATUS } from '@/sync/missionStatus'

const LATEST = 'LATELY_DS_PROBLEM_DATA'
const remembered = [
  'RectificationType',
  'PrincipalName',
  'PrincipalID',
  'PrincipalOrgID',
  'CcAccountStr',
  'CcAccountNameStr',
] as const

export type DesignFormPhoto = GridPhoto & Partial<DesignImage>

export interface DesignProblemValues extends DesignProblemDraft {
  saveLocalTime: string
  photos: DesignFormPhoto[]
}

export const emptyDesignProblemValues = (): DesignProblemValues => ({
  saveLocalTime: newSaveLocalTime(),
  photos: [],
  DesignInspectionBatchID: null,
  DesignInspectionTemplateID: null,
  ParentProjectID: '',
  ParentProName: '',
  ParentProjectOrgID: '',
  Position: null,
  PositionID: null,
  DesignInspectionCheckItemID: null,
  DesignInspectionCheckItemName: null,
  RectificationType: null,
  RectificationDate: null,
  ProblemDescription: '',
  Solution: '',
  IsDesignChange: 1,
  DrawingTime: dayFromToday(3),
  ProblemLevelID: null,
  ProblemLevelName: null,
  PrincipalID: null,
  PrincipalName: null,
  PrincipalOrgID: null,
  RetestID: null,
  RetestName: null,
  RetestOrgID: null,
  CcAccountStr: null,
  CcAccountNameStr: null,
  ImgUrl: '',
  Status: 1,
  CreateTime: dayFromToday(0),
})

export const designProblemChecks: FormCheck<DesignProblemValues>[] = [
  [({ photos }) => photos.length, '至少拍摄一张问题图片', 'photos'],
  createRequiredFieldCheck('Position', '请选择部位'),
  createRequiredFieldCheck('DesignInspectionCheckItemID', '请选择问题分类'),
  createRequiredFieldCheck('RectificationType', '请选择是否整改'),
  [
    ({ RectificationType, RectificationDate }) => RectificationType !== MUST_RECTIFY_TYPE || RectificationDate,
    '请选择整改期限',
    'RectificationDate',
  ],
  createRequiredFieldCheck('ProblemDescription', '请选择问题描述'),
  createRequiredFieldCheck('Solution', '请选择解决方案'),
  [({ IsDesignChange, DrawingTime }) => !IsDesignChange || DrawingTime, '请选择出图时间', 'DrawingTime'],
  createRequiredFieldCheck('PrincipalID', '请选择主责人'),
  createRequiredFieldCheck('RetestID', '请选择其他责任人'),
]

type Latest = Record<string, Partial<DesignProblemValues> | undefined>
const latest = () => NativeUtil.storage<Latest>(LATEST) ?? {}

/** Stores the user's choices, with which the next problem of the same batch begins. */
export function storeLatestDesignChoices(values: DesignProblemValues) {
  const choices = Object.fromEntries(remembered.map((field) => [field, values[field]]))
  NativeUtil.storage(LATEST, { ...latest(), [values.DesignInspectionBatchID ?? '']: choices })
}

/** Builds the record to store or send. Photos from the server that the user has removed are listed with `IsDeleted`. */
export function localDesignProblemFromValues(
  { saveLocalTime, photos, ...model }: DesignProblemValues,
  loaded: readonly DesignFormPhoto[],
): LocalDesignProblem {
  const kept = new Set(photos.map((photo) => photo.DesignInspectionCheckProblemImgID))
  const removed = loaded.flatMap((photo) => photo.DesignInspectionCheckProblemImgID ?? []).filter((id) => !kept.has(id))
  return {
    saveLocalTime,
    missionStatus: MISSION_STATUS.DRAFT,
    CheckProblemModel: { ...model, ImgUrl: photos[0]?.thumb ?? '' },
    BaseInfoModel: {
      ProblemImagesList: [
        ...photos.map((photo, index) => ({ ...photo, index }) as unknown as PhotoRecord),
        ...removed.map((DesignInspectionCheckProblemImgID) => ({
          DesignInspectionCheckProblemImgID,
          IsDeleted: 1 as const,
        })),
      ],
    },
  }
}

type Place = Pick<DesignProblemDraft, 'ParentProjectID' | 'ParentProName' | 'ParentProjectOrgID'> &
  Record<
    'DesignInspectionBatchID' | 'DesignInspectionTemplateID' | 'PrincipalID' | 'PrincipalName' | 'PrincipalOrgID',
    string
  >

/**
 * The initial values of a new problem. The batch's principal re-inspects it, and the last choices in this batch are
 * taken over.
 */
export function newDesignProblemValues(batch: Place): Partial<DesignProblemValues> {
  const { DesignInspectionBatchID, DesignInspectionTemplateID, ParentProjectID, ParentProName, ParentProjectOrgID } =
    batch
  const before = latest()[DesignInspectionBatchID]
  return {
    DesignInspectionBatchID: DesignInspectionBatchID || null,
    DesignInspectionTemplateID: DesignInspectionTemplateID || null,
    ParentProjectID,
    ParentProName,
    ParentProjectOrgID,
    RetestID: batch.PrincipalID || null,
    RetestName: batch.PrincipalName || null,
    RetestOrgID: batch.PrincipalOrgID || null,
    ...before,
    ...(before?.RectificationType === MUST_RECTIFY_TYPE && { RectificationDate: dayFromToday(7) }),
  }
}

import { type Check, needs, newSaveTime } from '@/components/form'
import { day } from '@/components/problemForm'
import { NativeUtil } from '@/native'
import type { GridPhoto } from '@/native/photos/gridPhotos'
import type { PhotoRecord } from '@/native/photos/records'
import { MUST_RECTIFY } from '@/services/designInspection'
import type { DesignImage, DesignProblemDraft, KeptDesignProblem } from '@/services/designInspection'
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

export type FormPhoto = GridPhoto & Partial<DesignImage>

export interface DesignValues extends DesignProblemDraft {
  saveLocalTime: string
  photos: FormPhoto[]
}

export const emptyValues = (): DesignValues => ({
  saveLocalTime: newSaveTime(),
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
  DrawingTime: day(3),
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
  CreateTime: day(0),
})

export const checks: Check<DesignValues>[] = [
  [({ photos }) => photos.length, '至少拍摄一张问题图片', 'photos'],
  needs('Position', '请选择部位'),
  needs('DesignInspectionCheckItemID', '请选择问题分类'),
  needs('RectificationType', '请选择是否整改'),
  [
    ({ RectificationType, RectificationDate }) => RectificationType !== MUST_RECTIFY || RectificationDate,
    '请选择整改期限',
    'RectificationDate',
  ],
  needs('ProblemDescription', '请选择问题描述'),
  needs('Solution', '请选择解决方案'),
  [({ IsDesignChange, DrawingTime }) => !IsDesignChange || DrawingTime, '请选择出图时间', 'DrawingTime'],
  needs('PrincipalID', '请选择主责人'),
  needs('RetestID', '请选择其他责任人'),
]

type Latest = Record<string, Partial<DesignValues> | undefined>
const latest = () => NativeUtil.storage<Latest>(LATEST) ?? {}

/** The next problem of the batch begins with these choices. */
export function remember(values: DesignValues) {
  const choices = Object.fromEntries(remembered.map((field) => [field, values[field]]))
  NativeUtil.storage(LATEST, { ...latest(), [values.DesignInspectionBatchID ?? '']: choices })
}

/** The problem with its photos; of the server's pictures those are named that are gone from the form. */
export function bodyOf(
  { saveLocalTime, photos, ...model }: DesignValues,
  loaded: readonly FormPhoto[],
): KeptDesignProblem {
  const kept = new Set(photos.map((photo) => photo.DesignInspectionCheckProblemImgID))
  const removed = loaded.map((photo) => photo.DesignInspectionCheckProblemImgID!).filter((id) => !kept.has(id))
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

/** A new problem of this batch, whose principal inspects it again. */
export function newValues(batch: Place): Partial<DesignValues> {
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
    ...(before?.RectificationType === MUST_RECTIFY && { RectificationDate: day(7) }),
  }
}

import { signedInUser } from '@/app/permissions'
import { reactiveNow } from '@/app/presentTime'
import { type FormCheck, createRequiredFieldCheck, newSaveLocalTime } from '@/components/form'
import { requiredRectifierCheck } from '@/components/recordForm'
import { isPlanMissing } from '@/components/planMarks/plans'
import { NativeUtil } from '@/native'
import type { PhotoRecord } from '@/native/photos/records'
import {
  type LocalProblem,
  readPlanMarks,
  problemPlaceText,
  type PlanMark,
  PROBLEM_STATUS,
  PROBLEM_TYPE,
  type ProblemSettings,
} from '@/services/checkProblems'
import { currentProject } from '@/services/projects'
import { dayText, formatDate, parseRecordTime, timeDistance } from '@/utils'
import { choicesOfLastProblem } from './latestChoices'

/** The empty values of a problem form. `localProblemFromValues` turns them into the record to store. */
export const emptyProblemValues = {
  saveLocalTime: '',
  CreateTime: 0 as number | string,
  pics: [] as PhotoRecord[],
  ProID: '',
  ProName: '',
  OrgID: '',
  BuildingID: '',
  BuildingName: '',
  BuildingUnitID: '',
  BuildingUnitName: '',
  FloorID: '',
  FloorName: '',
  RoomID: '',
  RoomName: '',
  ProjectPicUrl: '',
  IsMark: [] as PlanMark[],
  CheckItemID: '',
  CheckItemName: '',
  CheckProblemType: null as number | null,
  ProblemID: '',
  ProblemDescription: '',
  ProblemLevel: null as string | null,
  ContractorsID: '',
  ContractorsName: '',
  RectificationID: '',
  RectificationName: '',
  RectificationOrgID: '',
  /** "yyyy-MM-dd" */
  RectificationDate: null as string | null,
  RetestID: '',
  RetestName: '',
  RetestOrgID: '',
  CcAccountStr: '',
  CcAccountNameStr: '',
}

export type ProblemValues = typeof emptyProblemValues

/** Requires a mark on the plan, unless the plan can't be shown. */
export const requiredMarkCheck: FormCheck<Pick<ProblemValues, 'IsMark' | 'ProjectPicUrl'>> = [
  ({ IsMark, ProjectPicUrl }) => IsMark.length || isPlanMissing(ProjectPicUrl),
  '请标记位置',
  'IsMark',
]

export const problemChecks: FormCheck<ProblemValues>[] = [
  [({ pics }) => pics.length, '至少拍摄一张问题图片', 'pics'],
  [(values) => problemPlaceText(values), '请选择部位', 'BuildingID'],
  requiredMarkCheck,
  createRequiredFieldCheck('CheckItemID', '请选择检查项'),
  [({ ProblemDescription }) => ProblemDescription.trim(), '请选择或输入问题描述', 'ProblemDescription'],
  createRequiredFieldCheck('ProblemLevel', '请选择问题等级'),
  createRequiredFieldCheck('ContractorsID', '请选择责任单位'),
  requiredRectifierCheck,
  // The deadline of an old draft may have passed.
  [({ RectificationDate }) => dayText(RectificationDate) >= dayFromToday(0), '请选择整改期限', 'RectificationDate'],
  createRequiredFieldCheck('RetestID', '请选择复验人'),
]

export const problemDraftChecks: FormCheck<ProblemValues>[] = [
  [({ pics }) => pics.length, '保存草稿需要至少存在一张照片'],
]

export const dayFromToday = (fromToday: number) => {
  const date = new Date()
  date.setDate(date.getDate() + fromToday)
  return formatDate(date, 'yyyy-MM-dd')
}

/** Returns the text by which forms show a deadline: "3天4小时(2026-12-25)". */
export function deadlineWithTimeLeft(deadline: string): string {
  const [now, end] = [reactiveNow(), new Date(`${deadline}T23:59:59`)]
  if (Number.isNaN(end.getTime())) return deadline
  return `${end < now ? '已逾期' : ''}${timeDistance(now, end)}(${deadline})`
}

export function currentProjectFields() {
  const { ProID = '', ProName = '', OrgID = '' } = currentProject() ?? {}
  return { ProID, ProName, OrgID }
}

/** Initial values for a new problem. At first the user himself is its retester. */
export function newProblemValues({ daysToDeadline }: Pick<ProblemSettings, 'daysToDeadline'>) {
  const user = signedInUser()
  return {
    ...currentProjectFields(),
    saveLocalTime: newSaveLocalTime(),
    CreateTime: Date.now(),
    RectificationDate: daysToDeadline === null ? null : dayFromToday(daysToDeadline),
    RetestID: user?.ID ?? '',
    RetestName: user?.UserName ?? '',
    RetestOrgID: user?.OrgModel.id ?? '',
  }
}

/** Initial values for a new problem, with the choices made for the last one in the same project. */
export function newValuesLikeLastProblem(settings: ProblemSettings, pics: PhotoRecord[] = []): Partial<ProblemValues> {
  const fresh = newProblemValues(settings)
  return { ...fresh, ...choicesOfLastProblem(fresh.ProID), pics }
}

function dayOf(deadline: string): string {
  const date = parseRecordTime(deadline)
  return isNaN(date.getTime()) ? deadline.split(' ')[0]! : formatDate(date, 'yyyy-MM-dd')
}

/**
 * Returns the form values of a stored problem. Leaves out `missionStatus`: a problem that waited to be sent becomes a
 * draft when it is saved, so that it isn't sent half edited.
 */
export function problemValuesOfDraft(draft: LocalProblem): Partial<ProblemValues> {
  const filledFields = Object.fromEntries(
    Object.entries(draft).filter(([field, value]) => field !== 'missionStatus' && value !== null && value !== ''),
  )
  return {
    ...(!draft.ProID && currentProjectFields()),
    ...filledFields,
    pics: draft.pics ?? [],
    IsMark: draft.IsMark ?? readPlanMarks(draft),
    RectificationDate: draft.RectificationDate ? dayOf(draft.RectificationDate) : null,
  }
}

export const localProblemFromValues = ({
  RectificationDate,
  ProblemLevel,
  ...values
}: ProblemValues): LocalProblem => ({
  ...values,
  ProblemLevel: ProblemLevel ?? '',
  Status: PROBLEM_STATUS.OPEN,
  ProblemType: PROBLEM_TYPE.DAILY,
  IsDirect: true,
  ProjectPicTagJson: JSON.stringify(values.IsMark),
  RectificationDate: RectificationDate && `${RectificationDate.replaceAll('-', '/')} 23:59:59`,
})

/** Returns the photos that the user has chosen in the app's album, from the session storage. */
export const photosFromSession = (key: string) => (key && NativeUtil.session<PhotoRecord[]>(key)) || []

import { signedInUser } from '@/app/permissions'
import { presentTime } from '@/app/presentTime'
import { type Check, needs, newSaveTime } from '@/components/form'
import { needsRectifier } from '@/components/recordForm'
import { isPlanMissing } from '@/components/planMarks/plans'
import { NativeUtil } from '@/native'
import type { PhotoRecord } from '@/native/photos/records'
import {
  type LocalProblem,
  marksOf,
  placeText,
  type PlanMark,
  PROBLEM_STATUS,
  PROBLEM_TYPE,
  type ProblemSettings,
} from '@/services/checkProblems'
import { currentProject } from '@/services/projects'
import { dayText, formatDate, readTime, timeDistance } from '@/utils'
import { latestChoices } from './latestChoices'

/** What the form holds: the problem as it will be kept, but for the deadline, which is a day. */
export const emptyValues = {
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

export type ProblemValues = typeof emptyValues

/** Where the plan can't be shown, nobody can mark anything. */
export const hasMark: Check<Pick<ProblemValues, 'IsMark' | 'ProjectPicUrl'>> = [
  ({ IsMark, ProjectPicUrl }) => IsMark.length || isPlanMissing(ProjectPicUrl),
  '请标记位置',
  'IsMark',
]

export const problemChecks: Check<ProblemValues>[] = [
  [({ pics }) => pics.length, '至少拍摄一张问题图片', 'pics'],
  [(values) => placeText(values), '请选择部位', 'BuildingID'],
  hasMark,
  needs('CheckItemID', '请选择检查项'),
  [({ ProblemDescription }) => ProblemDescription.trim(), '请选择或输入问题描述', 'ProblemDescription'],
  needs('ProblemLevel', '请选择问题等级'),
  needs('ContractorsID', '请选择责任单位'),
  needsRectifier,
  // A draft may have waited until its day was over.
  [({ RectificationDate }) => dayText(RectificationDate) >= day(0), '请选择整改期限', 'RectificationDate'],
  needs('RetestID', '请选择复验人'),
]

export const draftChecks: Check<ProblemValues>[] = [[({ pics }) => pics.length, '保存草稿需要至少存在一张照片']]

export const day = (fromToday: number) => {
  const date = new Date()
  date.setDate(date.getDate() + fromToday)
  return formatDate(date, 'yyyy-MM-dd')
}

/** How a form shows a deadline: "3天4小时(2026-12-25)" */
export function timeLeft(deadline: string): string {
  const [now, end] = [presentTime(), new Date(`${deadline}T23:59:59`)]
  if (Number.isNaN(end.getTime())) return deadline
  return `${end < now ? '已逾期' : ''}${timeDistance(now, end)}(${deadline})`
}

export function projectValues() {
  const { ProID = '', ProName = '', OrgID = '' } = currentProject() ?? {}
  return { ProID, ProName, OrgID }
}

/** A new problem, on which the user himself looks again. */
export function freshValues({ days }: Pick<ProblemSettings, 'days'>) {
  const user = signedInUser()
  return {
    ...projectValues(),
    saveLocalTime: newSaveTime(),
    CreateTime: Date.now(),
    RectificationDate: days === null ? null : day(days),
    RetestID: user?.ID ?? '',
    RetestName: user?.UserName ?? '',
    RetestOrgID: user?.OrgModel.id ?? '',
  }
}

/** The same with what the last one in the project had. */
export function newValues(settings: ProblemSettings, pics: PhotoRecord[] = []): Partial<ProblemValues> {
  const fresh = freshValues(settings)
  return { ...fresh, ...latestChoices(fresh.ProID), pics }
}

function dayOf(deadline: string): string {
  const date = readTime(deadline)
  return isNaN(date.getTime()) ? deadline.split(' ')[0]! : formatDate(date, 'yyyy-MM-dd')
}

/**
 * A draft as it was left, in its own project. One that waited for the server waits for its author again: half edited, it
 * must not go up.
 */
export function valuesOfDraft(draft: LocalProblem): Partial<ProblemValues> {
  const known = Object.fromEntries(
    Object.entries(draft).filter(([field, value]) => field !== 'missionStatus' && value !== null && value !== ''),
  )
  return {
    ...(!draft.ProID && projectValues()),
    ...known,
    pics: draft.pics ?? [],
    IsMark: draft.IsMark ?? marksOf(draft),
    RectificationDate: draft.RectificationDate ? dayOf(draft.RectificationDate) : null,
  }
}

export const problemOf = ({ RectificationDate, ProblemLevel, ...values }: ProblemValues): LocalProblem => ({
  ...values,
  ProblemLevel: ProblemLevel ?? '',
  Status: PROBLEM_STATUS.OPEN,
  ProblemType: PROBLEM_TYPE.DAILY,
  IsDirect: true,
  ProjectPicTagJson: JSON.stringify(values.IsMark),
  RectificationDate: RectificationDate && `${RectificationDate.replaceAll('-', '/')} 23:59:59`,
})

/** The photos that were chosen in the album before. */
export const photosIn = (key: string) => (key && NativeUtil.session<PhotoRecord[]>(key)) || []

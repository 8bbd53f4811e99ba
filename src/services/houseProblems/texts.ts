import { describeDeadline } from '@/app/presentTime'
import { nameWithSuffix } from '@/services/checkProblems/places'
import { dayText } from '@/utils'
import { HOUSE_PROBLEM_STATUS } from './actions'
import type { HomeCheckProblemModel } from './records'

/** The place with a line for each part; unknown parts leave an empty line. */
export const housePlaceInLines = (problem: HomeCheckProblemModel) =>
  [
    problem.BuildingName ?? '',
    nameWithSuffix(problem.BuildingUnitName, '单元'),
    nameWithSuffix(problem.FloorName, '层'),
    problem.RoomName ?? '',
    problem.FunctionalArea ?? '',
  ].join('\n')

export const splitPictureAddresses = (addresses?: string | readonly string[] | null): string[] =>
  (Array.isArray(addresses) ? addresses : String(addresses ?? '').split(',')) as string[]

/** The deadline as a date and, for an open problem, as the time that is left or has passed since. */
export function houseProblemDeadline({ RectificationDate, Status }: HomeCheckProblemModel) {
  const { isLate, text } = describeDeadline(Status === HOUSE_PROBLEM_STATUS.OPEN ? RectificationDate : null)
  return { isLate, overdueText: text, day: dayText(RectificationDate) }
}

/** The deadline as the page of a problem shows it: "3天4小时 (2026-12-25)后逾期" */
export function houseProblemDeadlineText(problem: HomeCheckProblemModel): string {
  const { isLate, overdueText, day } = houseProblemDeadline(problem)
  if (!overdueText) return day
  return isLate ? `${overdueText} (${day})` : `${overdueText.slice(0, -'后逾期'.length)} (${day})后逾期`
}

import { withSuffix } from '@/services/checkProblems/places'
import { dayText, deadlineText } from '@/utils'
import { HOUSE_STATUS } from './actions'
import type { HomeCheckProblemModel } from './records'

/** The place with a line for each part; unknown parts leave an empty line. */
export const housePlaceInLines = (problem: HomeCheckProblemModel) =>
  [
    problem.BuildingName ?? '',
    withSuffix(problem.BuildingUnitName, '单元'),
    withSuffix(problem.FloorName, '层'),
    problem.RoomName ?? '',
    problem.FunctionalArea ?? '',
  ].join('\n')

export const houseDescription = ({ ProblemDescription, ProblemSupplement }: HomeCheckProblemModel) =>
  [ProblemDescription, ProblemSupplement].filter(Boolean).join(' ')

export const splitAddresses = (addresses?: string | readonly string[] | null): string[] =>
  (Array.isArray(addresses) ? addresses : String(addresses ?? '').split(',')) as string[]

/** The deadline as a date and, for an open problem, as the time that is left or has passed since. */
export function houseDeadline({ RectificationDate, Status }: HomeCheckProblemModel) {
  const { isLate, text } = deadlineText(Status === HOUSE_STATUS.OPEN ? RectificationDate : null)
  return { isLate, overdueText: text, day: dayText(RectificationDate) }
}

/** The deadline as the page of a problem shows it: "3天4小时 (2026-12-25)后逾期" */
export function houseDeadlineText(problem: HomeCheckProblemModel): string {
  const { isLate, overdueText, day } = houseDeadline(problem)
  if (!overdueText) return day
  return isLate ? `${overdueText} (${day})` : `${overdueText.slice(0, -'后逾期'.length)} (${day})后逾期`
}

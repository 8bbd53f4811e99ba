import { inspectionClasses, inspectionItems } from '../dictionaries/records'
import type { Store } from '../store/store'
import { CHECK_PROBLEM_TYPE } from '../../src/services/checkProblems/actions'

/** The type (quality or safety) of a problem that was sent without one, by its item in a special inspection. */
export function problemTypeOfCheckItem({ whole }: Store, CheckItemID = ''): number {
  const child = whole.table(inspectionItems).get(CheckItemID)?.InspectionTemplateChildID ?? ''
  return whole.table(inspectionClasses).get(child)?.InspectionTemplateChildName.includes('安全')
    ? CHECK_PROBLEM_TYPE.SAFETY
    : CHECK_PROBLEM_TYPE.QUALITY
}

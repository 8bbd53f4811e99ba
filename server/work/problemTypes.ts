import { inspectionTemplateClasses, inspectionItems } from '../dictionaries/records'
import type { Store } from '../store/store'
import { CHECK_PROBLEM_TYPE } from '../../src/services/checkProblems/actions'

/** Returns the type of a problem, quality or safety, by the check item on which it was found. */
export function problemTypeOfCheckItem({ whole }: Store, CheckItemID = ''): number {
  const child = whole.table(inspectionItems).get(CheckItemID)?.InspectionTemplateChildID ?? ''
  return whole.table(inspectionTemplateClasses).get(child)?.InspectionTemplateChildName.includes('安全')
    ? CHECK_PROBLEM_TYPE.SAFETY
    : CHECK_PROBLEM_TYPE.QUALITY
}

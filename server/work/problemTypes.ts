import { inspectionClasses, inspectionItems } from '../dictionaries/records'
import type { Store } from '../store/store'
import { CHECK_PROBLEM_TYPE } from '../../src/services/checkProblems/actions'

/**
 * Whether an item of a special inspection concerns quality or safety. Phones don't send this type with the problem, but
 * figures need it.
 */
export function problemTypeOfCheckItem({ whole }: Store, CheckItemID = ''): number {
  const child = whole.table(inspectionItems).get(CheckItemID)?.InspectionTemplateChildID ?? ''
  return whole.table(inspectionClasses).get(child)?.InspectionTemplateChildName.includes('安全')
    ? CHECK_PROBLEM_TYPE.SAFETY
    : CHECK_PROBLEM_TYPE.QUALITY
}

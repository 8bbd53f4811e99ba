import { inspectionClasses, inspectionItems } from '../dictionaries/records'
import type { Store } from '../store/store'
import { CHECK_PROBLEM_TYPE } from '../../src/services/checkProblems/actions'

/** Of a problem found in a special inspection, where the phone names the item alone: figures tell quality from safety there, too. */
export function typeOfItem({ whole }: Store, CheckItemID = ''): number {
  const child = whole.table(inspectionItems).get(CheckItemID)?.InspectionTemplateChildID ?? ''
  return whole.table(inspectionClasses).get(child)?.InspectionTemplateChildName.includes('安全')
    ? CHECK_PROBLEM_TYPE.SAFETY
    : CHECK_PROBLEM_TYPE.QUALITY
}

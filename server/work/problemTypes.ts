import { inspectionClasses, inspectionItems } from '../dictionaries/records'
import type { Store } from '../store/store'

const QUALITY = 1
const SAFETY = 2

/** Of a problem found in a special inspection, where the phone names the item alone: figures tell quality from safety there, too. */
export function typeOfItem({ whole }: Store, CheckItemID = ''): number {
  const child = whole.table(inspectionItems).get(CheckItemID)?.InspectionTemplateChildID ?? ''
  return whole.table(inspectionClasses).get(child)?.InspectionTemplateChildName.includes('安全') ? SAFETY : QUALITY
}

import { projectChangesAction } from '../../company/changes'
import { plannedPoints } from '../../dictionaries/records'

export const GetList = projectChangesAction(plannedPoints, 'ProID')

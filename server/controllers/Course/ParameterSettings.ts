/*
 * Serves the school settings as a list, through the shared tableListAction.
 */
import { tableListAction } from '../../company/lists'
import { schoolSettings } from '../../work/school/courses'

export const List = tableListAction(schoolSettings)

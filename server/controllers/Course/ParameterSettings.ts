import { listOf } from '../../company/lists'
import { schoolSettings } from '../../work/school/courses'

export const List = listOf(schoolSettings)

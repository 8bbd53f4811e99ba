import { listOf } from '../../company/lists'
import { inspectionClasses } from '../../dictionaries/records'

export const GetInspectionTemplateChildList = listOf(inspectionClasses)

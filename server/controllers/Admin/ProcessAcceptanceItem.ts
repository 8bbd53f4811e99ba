import { listOf } from '../../company/lists'
import { processItems } from '../../dictionaries/records'

export const GetList = listOf(processItems)

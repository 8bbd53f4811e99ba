import { listOf } from '../../company/lists'
import { checkItems } from '../../dictionaries/records'

export const GetList = listOf(checkItems)

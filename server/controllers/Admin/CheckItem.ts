import { tableListAction } from '../../company/lists'
import { checkItems } from '../../dictionaries/records'

export const GetList = tableListAction(checkItems)

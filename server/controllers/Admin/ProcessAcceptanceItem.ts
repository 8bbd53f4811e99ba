import { tableListAction } from '../../company/lists'
import { processItems } from '../../dictionaries/records'

export const GetList = tableListAction(processItems)

import { tableListAction } from '../../company/lists'
import { designParameters } from '../../dictionaries/records'

export const List = tableListAction(designParameters)

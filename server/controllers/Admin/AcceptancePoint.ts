import { tableListAction } from '../../company/lists'
import { acceptancePoints } from '../../dictionaries/records'

export const GetList = tableListAction(acceptancePoints)

import { tableListAction } from '../../company/lists'
import { contractors } from '../../company/records'

export const List = tableListAction(contractors)

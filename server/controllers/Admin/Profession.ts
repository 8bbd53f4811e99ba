import { tableListAction } from '../../company/lists'
import { professions } from '../../dictionaries/records'

export const GetList = tableListAction(professions)

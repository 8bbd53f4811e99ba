import { listOf } from '../../company/lists'
import { professions } from '../../dictionaries/records'

export const GetList = listOf(professions)

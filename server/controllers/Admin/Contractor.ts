import { listOf } from '../../company/lists'
import { contractors } from '../../company/records'

export const List = listOf(contractors)

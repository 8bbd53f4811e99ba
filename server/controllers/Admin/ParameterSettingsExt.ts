import { listOf } from '../../company/lists'
import { parameterExts } from '../../dictionaries/records'

export const List = listOf(parameterExts)

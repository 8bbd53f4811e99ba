import { listOf } from '../../company/lists'
import { designParameters } from '../../dictionaries/records'

export const List = listOf(designParameters)

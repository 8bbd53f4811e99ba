import { listOf } from '../../company/lists'
import { parameters } from '../../dictionaries/records'

export const GetParameter = listOf(parameters)

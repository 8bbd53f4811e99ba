import { listOf } from '../../company/lists'
import { acceptancePoints } from '../../dictionaries/records'

export const GetList = listOf(acceptancePoints)

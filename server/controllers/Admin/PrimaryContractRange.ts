import { listOf } from '../../company/lists'
import { sections } from '../../company/records'

export const List = listOf(sections)

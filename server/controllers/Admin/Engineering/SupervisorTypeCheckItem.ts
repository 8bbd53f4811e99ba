import { listOf } from '../../../company/lists'
import { stationCheckItems } from '../../../dictionaries/stationTypes'

export const List = listOf(stationCheckItems)

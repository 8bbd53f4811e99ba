import { tableListAction } from '../../../company/lists'
import { stationCheckItems } from '../../../dictionaries/stationTypes'

export const List = tableListAction(stationCheckItems)

import { tableListAction } from '../../company/lists'
import { buildingUnits } from '../../company/records'

export const List = tableListAction(buildingUnits)

import { listOf } from '../../company/lists'
import { buildingUnits } from '../../company/records'

export const List = listOf(buildingUnits)

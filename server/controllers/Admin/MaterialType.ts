import { listOf } from '../../company/lists'
import { materialTypes } from '../../dictionaries/materialTypes'

export const GetList = listOf(materialTypes)

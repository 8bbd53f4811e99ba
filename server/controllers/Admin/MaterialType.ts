import { tableListAction } from '../../company/lists'
import { materialTypes } from '../../dictionaries/materialTypes'

export const GetList = tableListAction(materialTypes)

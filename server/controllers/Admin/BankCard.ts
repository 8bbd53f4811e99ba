import { tableListAction } from '../../company/lists'
import { bankCards } from '../../work/deductions'

export const GetList = tableListAction(bankCards)

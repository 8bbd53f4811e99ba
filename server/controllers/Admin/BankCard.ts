import { listOf } from '../../company/lists'
import { bankCards } from '../../work/deductions'

export const GetList = listOf(bankCards)

import { action } from '../../action'
import { changeDeductions, listDeductions } from '../../work/deductions'

export const GetList = action(listDeductions)
export const BindOrUnbind = action(changeDeductions)

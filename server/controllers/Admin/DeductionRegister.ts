import { action } from '../../action'
import { changeDeductionsAsApprover, listDeductions } from '../../work/deductions'

export const GetList = action(listDeductions)
export const BindOrUnbind = action(changeDeductionsAsApprover)

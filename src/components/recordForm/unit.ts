import { choose } from '@/components/choose'
import type { FormCheck } from '@/components/form'
import { NativeUtil } from '@/native'
import type { Contractor } from '@/services/checkProblems'

export interface ResponsibleUnitFields {
  ContractorsID: string
  ContractorsName: string
  RectificationID: string
  RectificationName: string
  RectificationOrgID: string
}

export const requiredRectifierCheck: FormCheck<Pick<ResponsibleUnitFields, 'RectificationID' | 'RectificationOrgID'>> =
  [
    ({ RectificationID, RectificationOrgID }) => RectificationID && RectificationOrgID,
    '请选择整改人',
    'RectificationID',
  ]

const nobody = { RectificationID: '', RectificationName: '', RectificationOrgID: '' }

interface Wish {
  ProID: string
  /** Loads the units from the server, even if the phone has stored them. */
  onLine?: true
}

/**
 * Lets the user choose the responsible unit. If it has changed, clears the rectifier, and calls `rectifier` to choose
 * one from the new unit.
 */
export async function chooseResponsibleUnit(
  values: ResponsibleUnitFields,
  wish: Wish,
  event: string,
  rectifier: () => Promise<unknown>,
): Promise<void> {
  const unit = await choose<Contractor>('companyPage', { ...wish }, event)
  NativeUtil.session('checkProblemSelectData', null)
  if (!unit || unit.ContractorsID === values.ContractorsID) return
  const { ContractorsID, ContractorsName } = unit
  Object.assign(values, { ContractorsID, ContractorsName, ...nobody })
  await rectifier()
}

/** Removes the responsible unit, but keeps the rectifier. */
export const clearResponsibleUnit = (values: ResponsibleUnitFields) =>
  Object.assign(values, { ContractorsID: '', ContractorsName: '' })

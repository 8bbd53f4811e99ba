import { choose } from '@/components/choose'
import type { Check } from '@/components/form'
import { NativeUtil } from '@/native'
import type { Contractor } from '@/services/checkProblems'

export interface Responsible {
  ContractorsID: string
  ContractorsName: string
  RectificationID: string
  RectificationName: string
  RectificationOrgID: string
}

export const needsRectifier: Check<Pick<Responsible, 'RectificationID' | 'RectificationOrgID'>> = [
  ({ RectificationID, RectificationOrgID }) => RectificationID && RectificationOrgID,
  '请选择整改人',
  'RectificationID',
]

const nobody = { RectificationID: '', RectificationName: '', RectificationOrgID: '' }

interface Wish {
  ProID: string
  /** As the server knows the firms now; without it those on the phone are on offer. */
  onLine?: true
}

/** The firm that has to rectify. Another one has other people: they are asked for next, by `rectifier`. */
export async function chooseUnitOf(
  values: Responsible,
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

/** Its people stay. */
export const clearUnitOf = (values: Responsible) => Object.assign(values, { ContractorsID: '', ContractorsName: '' })

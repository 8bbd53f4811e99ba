import { choose } from '@/components/choose'
import type { Check } from '@/components/form'
import { NativeUtil } from '@/native'
import { type Contractor, ContractorService } from '@/services/checkProblems'
import { hasLeftFirm } from '@/services/people/stored'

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

/**
 * What to change of those who had to rectify the last problem: a firm that has no part in the project, and somebody who has
 * left it, would never see the next one. A firm goes by its present name.
 */
export async function withoutThoseGone(
  ProID: string,
  { ContractorsID, RectificationID }: Partial<Responsible>,
): Promise<Partial<Responsible>> {
  if (!ContractorsID) return {}
  const units = await ContractorService.storedContractors(ProID).catch(() => [])
  const unit = units.find((each) => each.ContractorsID === ContractorsID)
  if (units.length && !unit) return { ContractorsID: '', ContractorsName: '', ...nobody }
  return {
    ...(unit?.ContractorsName && { ContractorsName: unit.ContractorsName }),
    ...(RectificationID && (await hasLeftFirm(RectificationID, ContractorsID)) && nobody),
  }
}

/** Its people stay. */
export const clearUnitOf = (values: Responsible) => Object.assign(values, { ContractorsID: '', ContractorsName: '' })

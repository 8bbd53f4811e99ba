import { type MaybeRefOrGetter, toValue } from 'vue'
import { choose } from '@/components/choose'
import { choosePerson } from '@/components/choosePeople'
import type { Contractor } from '@/services/checkProblems'

export interface Responsible {
  ContractorsID: string
  ContractorsName: string
  RectificationID: string
  RectificationName: string
  RectificationOrgID: string
}

const NO_UNIT = '00000000-0000-0000-0000-000000000000'

/** The unit that has to rectify, and somebody of it, as the server knows them now, or as they stand on the phone. */
export function useResponsible(values: Responsible, project: MaybeRefOrGetter<string>, online = true) {
  async function chooseUnit() {
    const unit = await choose<Contractor>('companyPage', { onLine: online || undefined, ProID: toValue(project) })
    if (!unit || unit.ContractorsID === values.ContractorsID) return
    const { ContractorsID, ContractorsName } = unit
    Object.assign(values, {
      ContractorsID, ContractorsName, RectificationID: '', RectificationName: '', RectificationOrgID: '',
    })
    await chooseRectifier()
  }

  async function chooseRectifier() {
    const { ContractorsID } = values
    const ofUnit = ContractorsID && ContractorsID !== NO_UNIT ? { ContractorsID } : {}
    const searchStr = [null, { ProID: toValue(project), ...ofUnit }] as const
    const person = await choosePerson({ title: '选择整改人', online, searchStr })
    if (!person) return
    values.RectificationID = person.id
    values.RectificationName = person.username
    values.RectificationOrgID = person.OrgID ?? ''
  }

  return { chooseUnit, chooseRectifier }
}

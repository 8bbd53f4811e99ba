import { reactive, shallowRef } from 'vue'
import { chosenFilterOption, createListFilter } from '@/components/filterBar/items'
import { CONTRACTOR_ORG_TYPES, OWNER_ORG_TYPE, SUPERVISION_ORG_TYPE } from '@/config/organisations'
import { type Contractor, ContractorService } from '@/services/checkProblems'
import type { PersonRecord } from '@/services/people'

const PARTIES = [
  { name: '甲方人员', types: [OWNER_ORG_TYPE] },
  { name: '监理人员', types: [SUPERVISION_ORG_TYPE] },
  { name: '总分包管理人员', types: CONTRACTOR_ORG_TYPES },
]

/** Filters for the people of a project: by party, and by the company for which they work. */
export function useProjectPeopleFilters(ProID: string) {
  const party = reactive(createListFilter('全部', PARTIES, 'name'))
  const unit = reactive(createListFilter<Contractor>('参建单位', [], 'ContractorsName'))
  const chosen = shallowRef<{ types?: number[]; ContractorsID?: string }>({})
  void ContractorService.storedContractors(ProID).then((units) => {
    unit.data = units
  })
  return {
    items: [party, unit],
    take: () => {
      chosen.value = { types: chosenFilterOption(party)?.types, ContractorsID: chosenFilterOption(unit)?.ContractorsID }
    },
    suits({ OrgType, ContractorsID }: PersonRecord) {
      const { types, ContractorsID: wanted } = chosen.value
      return (!types || types.includes(Number(OrgType))) && (!wanted || ContractorsID === wanted)
    },
  }
}

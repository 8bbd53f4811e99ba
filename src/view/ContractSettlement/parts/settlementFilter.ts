import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { signedInUser } from '@/app/permissions'
import { declarationPeriods } from '@/components/changeOrders/periods'
import { chooseOption, chosenOption, listItem, slotItem } from '@/components/filterBar/items'
import { ENUMS } from '@/config/enums'
import type { SettlementFilter } from '@/services/contractSettlements'
import { currentProject } from '@/services/projects'

const states = Object.entries(ENUMS.ContractSettlementStatus).map(([Status, state]) => ({ Status, text: state?.text ?? '' }))

interface Further {
  type: string | null
  period: string | null
}

const noFilters = (): Further => ({ type: null, period: null })

/** An empty value says nothing, and isn't sent. */
const given = (filter: SettlementFilter) =>
  Object.fromEntries(Object.entries(filter).filter(([, value]) => Boolean(value))) as SettlementFilter

/** Which settlements the list shows. */
export function useSettlementFilter() {
  const status = reactive(listItem('全部', states, 'text'))
  const panel = ref(noFilters())
  const confirmed = shallowRef({ ...noFilters(), Status: undefined as string | undefined })
  const KeyWord = ref('')
  const periods = declarationPeriods()
  const take = () => { confirmed.value = { ...panel.value, Status: chosenOption(status)?.Status } }

  function clear() {
    panel.value = noFilters()
    chooseOption(status, null)
    take()
  }
  // A search looks at all of them.
  watch(KeyWord, clear, { flush: 'sync' })

  return {
    items: [status, slotItem('筛选', 'more')], panel, KeyWord, take, clear, periods: Object.keys(periods),
    filter: computed(() => {
      const { type, period, Status } = confirmed.value
      const { DeclarationTimeStart: DeclareTimeStart, DeclarationTimeEnd: DeclareTimeEnd } = (period && periods[period]) || {}
      return given({
        OrgType: signedInUser()?.OrgModel.OrgType, ProID: currentProject()?.ProID, KeyWord: KeyWord.value,
        SettlementTypeID: type ?? undefined, DeclareTimeStart, DeclareTimeEnd, Status,
      })
    }),
  }
}

import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { signedInUser } from '@/app/permissions'
import { chooseOption, chosenOption, listItem, slotItem } from '@/components/filterBar/items'
import type { StatusTable } from '@/config/enums'
import { currentProject } from '@/services/projects'
import { declarationPeriods } from './periods'

interface Options {
  states: StatusTable
  /** The field of the request for what the first group of the panel chooses. */
  field: string
  /** A search looks at all documents, whatever was chosen before. */
  searchesAll?: boolean
}

interface Further {
  type: string | number | null
  period: string | null
}

const noFilters = (): Further => ({ type: null, period: null })

/** An empty value says nothing, and isn't sent. */
export const givenFields = (filter: object) => Object.fromEntries(Object.entries(filter).filter(([, value]) => Boolean(value)))

/** Which documents a list shows of those that firms have declared for their contracts. */
export function useDeclarationFilter<Filter extends object>({ states, field, searchesAll = false }: Options) {
  const statuses = Object.entries(states).map(([Status, state]) => ({ Status, text: state?.text ?? '' }))
  const status = reactive(listItem('全部', statuses, 'text'))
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
  watch(KeyWord, searchesAll ? clear : take, { flush: 'sync' })

  return {
    items: [status, slotItem('筛选', 'more')], panel, KeyWord, take, clear, periods: Object.keys(periods),
    filter: computed(() => {
      const { type, period, Status } = confirmed.value
      const { DeclarationTimeStart: DeclareTimeStart, DeclarationTimeEnd: DeclareTimeEnd } = (period && periods[period]) || {}
      return givenFields({
        OrgType: signedInUser()?.OrgModel.OrgType, ProID: currentProject()?.ProID, KeyWord: KeyWord.value, [field]: type,
        DeclareTimeStart, DeclareTimeEnd, Status,
      }) as Filter
    }),
  }
}

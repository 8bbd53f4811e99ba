import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { signedInUser } from '@/app/permissions'
import {
  chooseFilterOption,
  chosenFilterOption,
  countSetFilterFields,
  createListFilter,
  createSlotFilter,
} from '@/components/filterBar/items'
import { ENUMS, type StatusTable } from '@/config/enums'
import type { ChangeType, ChangeOrderFilter } from '@/services/changeOrders'
import { currentProject } from '@/services/projects'
import { withoutEmptyFields } from '@/utils/givenFields'
import { CHANGE_TYPE_SETTINGS } from './kinds'
import { declarationPeriods } from '../declared/periods'

export const CHANGE_ORDER_LIST = { NOTICES: 1, COMPLETIONS: 2 } as const

const STATES: Record<number, StatusTable> = {
  [CHANGE_ORDER_LIST.NOTICES]: ENUMS.ContactStatus,
  [CHANGE_ORDER_LIST.COMPLETIONS]: ENUMS.CompleteStatus,
}

export const changeOrderStateLabel = (listId: number, Status: number) => STATES[listId]?.[Status]

const statesOf = (listId: number) =>
  Object.entries(STATES[listId] ?? {}).map(([Status, state]) => ({ Status, text: state?.text ?? '' }))

/** The choices in the filter panel: ids of category and major, and the text of the period's button. */
export interface ChangeOrderPanelFilters {
  category: string | null
  major: string | null
  period: string | null
}

const noFilters = (): ChangeOrderPanelFilters => ({ category: null, major: null, period: null })

export const withoutEmptyChangeOrderFilters = (filter: ChangeOrderFilter) =>
  withoutEmptyFields(filter) as ChangeOrderFilter

/** The filters of a list of change orders. */
export function useChangeOrderFilter(ChangeType: ChangeType, names: readonly [string, string]) {
  const lists = names.map((name, index) => ({ name, listId: index + 1 }))
  const kind = reactive(
    createListFilter(names[0], lists, 'name', { hideAllItem: true, isScope: true, selectedIndex: 0 }),
  )
  const status = reactive(createListFilter('全部', statesOf(CHANGE_ORDER_LIST.NOTICES), 'text'))
  const panel = ref(noFilters())
  const confirmed = shallowRef({ ...noFilters(), Status: undefined as string | undefined, listId: 1 })
  const quick = ref<number | null>(null)
  /** The text in the search box; `searched` is the text that the list was last searched for. */
  const typed = ref('')
  const searched = ref('')
  const periods = declarationPeriods()

  function clear() {
    panel.value = noFilters()
    chooseFilterOption(status, null)
  }

  function take() {
    searched.value = typed.value
    const listId = chosenFilterOption(kind)!.listId
    if (listId !== confirmed.value.listId) {
      status.data = statesOf(listId)
      clear()
    }
    const chosen = { ...panel.value, Status: chosenFilterOption(status)?.Status, listId }
    if (JSON.stringify(chosen) !== JSON.stringify(confirmed.value)) confirmed.value = chosen
  }

  // A tap on a quick filter also applies what the user has chosen in the panel or typed before.
  watch(quick, take, { flush: 'sync' })
  const KeyWord = computed({
    get: () => searched.value,
    set(text) {
      typed.value = text
      if (CHANGE_TYPE_SETTINGS[ChangeType].list.forgetsFilters) clear()
      take()
    },
  })

  const filter = computed(() => {
    const { category, major, period, Status, listId } = confirmed.value
    const { DeclarationTimeStart, DeclarationTimeEnd } = (period && periods[period]) || {}
    return {
      listId,
      OrgType: signedInUser()?.OrgModel.OrgType,
      ProID: currentProject()?.ProID,
      ChangeType,
      Type: quick.value ?? undefined,
      KeyWord: searched.value,
      ChangeCategoryID: category ?? undefined,
      RelatedMajorsID: major ?? undefined,
      Status,
      DeclarationTimeStart,
      DeclarationTimeEnd,
    }
  })

  const count = () => {
    const { category, major, period } = confirmed.value
    return countSetFilterFields({ category, major, period })
  }

  return {
    items: [kind, status, createSlotFilter('筛选', 'more', { count })],
    panel,
    quick,
    typed,
    KeyWord,
    filter,
    take,
    periods: Object.keys(periods),
    clearPanel() {
      panel.value = noFilters()
    },
    clear() {
      clear()
      take()
    },
  }
}
